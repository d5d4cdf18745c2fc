import { beforeEach, expect, test } from 'vitest'
import { makeRecord } from '../../../contract/records'
import { toLatLng } from '../../../contract/values'
import { installTestDevice } from '../../../device/testing'
import { replying, scriptBackend } from '../../../testing/app/scriptedBackend'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { store } from '../../store/currentStore'
import { productQueryElasticsearchImpl, productQueryNearbyImpl } from './feedFunctions'

const LONDON = { latitude: 51.52, longitude: -0.03 }
const PARIS = { latitude: 48.85, longitude: 2.35 }
const page_info = { has_next_page: false, cursor: null }
const emptyPage = replying({ records: [], page_info, extra_records_position: [] })

beforeEach(() => {
  installTestDevice({ location: { address: { countryCode: 'FR' } } })
  const { dispatch } = createAppStore()
  dispatch(
    action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, {
      location: toLatLng(LONDON),
      source: 'device',
      type: 'fresh',
    }),
  )
  dispatch(action(ActionTypes.UPDATE_GPS_COUNTRY_CODE, { countryCodeByGPS: 'GB' }))
})

test.each([
  ['my own position', LONDON, 'GB'],
  ['another place', PARIS, 'FR'],
])('a feed around %s names its country and leaves out what is empty', async (_, circle, country_code) => {
  const requests = scriptBackend(emptyPage)
  const productInfo = { circle, customRadius: 0, searchKeyword: '', ownerTypedId: null }
  const page = await store.dispatch(productQueryNearbyImpl({ productInfo, limit: 20 }))
  expect(requests.at(-1)?.body).toEqual({
    name: 'tolvane:queryProductsNearby',
    args: [{ geo_location: toLatLng(circle), limit: 20, country_code }],
  })
  expect(page).toEqual({
    products: [],
    pageInfo: page_info,
    promotedProductsPosition: [],
    productLikeMap: {},
    productPromotionRecords: [],
    boostPreviewProduct: null,
  })
})

test('a search joins its categories, the single one last, and keeps 0 as a price bound', async () => {
  const requests = scriptBackend(emptyPage)
  const category = (key: string) =>
    makeRecord('category', key, { key, name: key, web_name: key, category_order: 0 })
  const categories = Object.freeze([category('toys'), category('garden')])
  const productInfo = {
    circle: LONDON,
    categories,
    category: category('jobs'),
    startPrice: 0,
    endPrice: Number.NaN,
  }
  await store.dispatch(productQueryElasticsearchImpl({ productInfo, limit: 20 }))
  expect(requests[0]?.body).toMatchObject({
    args: [
      {
        category_ids: ['toys', 'garden', 'jobs'],
        optional_category_ids: [],
        keywords: [],
        start_price: 0,
        end_price: null,
      },
    ],
  })
})
