// The page of the grid benchmark: the app's own list and store, filled with copies of the example listings.
import { registerRootComponent } from 'expo'
import { Provider } from 'react-redux'
import { initUser } from '../../app/account/session/session'
import {
  changeImageAutoDownloadSetting,
  checkCurrentVersionIsSupported,
} from '../../app/data/appLevel/appAction'
import { productQueryNearbyImpl } from '../../app/data/functions/feedFunctions'
import { backendClient } from '../../app/data/road/backendClient'
import { ProductList } from '../../app/feeds/ProductList'
import { createAppStore } from '../../app/shell/createAppStore'
import { connectDevice } from '../../app/shell/start/connectDevice'
import { action } from '../../app/store/action'
import { ActionTypes } from '../../app/store/actionTypes'
import { updateEntities } from '../../app/store/entities/entityActions'
import type { RecordOf } from '../../contract/records'
import { geoPoint } from '../../contract/values'
import { loadFonts } from '../../device/screen/fonts'

const asked = new URLSearchParams(location.search)
const here = { lat: Number(asked.get('lat')), lng: Number(asked.get('lng')) }
const cells = Number(asked.get('cells'))
const list = { feedType: 'all', instanceKey: 'default' } as const

/** Each copy has its own picture address, so that the browser loads and decodes it like any other. */
function copyOf(product: RecordOf<'product'>, number: number): RecordOf<'product'> {
  const _id = `copy-${number}`
  const picture = product.firstProductImage
  const firstProductImage = picture && { ...picture, url: `${picture.url}?${_id}` }
  return { ...product, _id, id: `product/${_id}`, name: `${number + 1}. ${product.name}`, firstProductImage }
}

async function start() {
  connectDevice()
  loadFonts()
  const store = createAppStore()
  const { dispatch } = store
  await backendClient.configure()
  await dispatch(initUser())
  dispatch(
    action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, { location: here, source: 'device', type: 'fresh' }),
  )
  dispatch(action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType: 'wifi' }))
  await dispatch(changeImageAutoDownloadSetting('Wi-Fi'))
  await dispatch(checkCurrentVersionIsSupported())

  const query = { productInfo: { circle: geoPoint(here) }, geoRadiusType: 'far', limit: 48 } as const
  const { products } = await dispatch(productQueryNearbyImpl(query))
  for (let original = 0; products.length < cells; original++) {
    products.push(copyOf(products[original % query.limit] as RecordOf<'product'>, products.length))
  }
  dispatch(updateEntities(products))
  dispatch(action(ActionTypes.PRODUCTLIST_MAKE_NEW_FETCH_STATE, { ...list, numberOfColumns: 2 }))
  dispatch(action(ActionTypes.PRODUCTLIST_WILL_FETCH, { ...list, refresh: true, requestId: 0 }))
  dispatch(
    action(ActionTypes.PRODUCTLIST_DID_FETCH_PRODUCTS, {
      ...list,
      products,
      pageInfo: { has_next_page: false, cursor: null },
      isFresh: true,
      refreshedAt: new Date(),
      lastKnownGeolocation: here,
    }),
  )

  document.getElementById('splash')?.remove()
  registerRootComponent(() => (
    <Provider store={store}>
      <ProductList {...list} src="FeedPage" navigationIsActive shouldAppendPlaceHolder={false} />
    </Provider>
  ))
}

void start()
