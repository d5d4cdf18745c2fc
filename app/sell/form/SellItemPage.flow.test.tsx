// @vitest-environment jsdom

import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, expect, test } from 'vitest'
import type { LatLng } from '../../../contract/values'
import { startAppWithSession } from '../../../testing/app/appSession'
import { openMarket } from '../../../testing/market'
import { navigationAction } from '../../navigation/navigationAction'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { GeolocationSource } from '../../store/appLevel/geolocation'
import { connectTo } from '../../store/connect'
import { SellItemPage } from './SellItemPage'

afterEach(cleanup)

const Page = connectTo(null, { navigationAction })(SellItemPage)
const HERE = { lat: 53, lng: 2 }
const ELSEWHERE = { lat: 51, lng: 0 }

/** Opens the form on a device that was elsewhere in its last run. */
async function openForm(mode: 'new' | 'copy' | 'edit') {
  const { seller, post } = await openMarket()
  const productTypedId = mode === 'new' ? undefined : (await post('Bench')).id
  const app = await startAppWithSession({ as: seller })
  const locate = (location: LatLng, source: GeolocationSource, type: 'fresh' | 'cache' = 'fresh') =>
    act(
      () => void app.dispatch(action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, { location, source, type })),
    )
  locate(ELSEWHERE, 'device', 'cache')
  const params = { productTypedId, copyProduct: mode === 'copy' }
  render(
    <Provider store={app.store}>
      <Page isScreenActive isInFront={() => true} routeName="SellItemPage" {...params} />
    </Provider>,
  )
  const isReady = () => screen.findByText('Change location', {}, { timeout: 30_000 })
  return { ...app, locate, isReady, item: () => app.getState().sellItem }
}

test('a new listing is sold from where the device is now, not from where it or its network was', async () => {
  const { locate, isReady, item } = await openForm('new')
  await isReady()
  expect(item().itemGeo).toBeNull()
  locate(ELSEWHERE, 'geoip')
  locate(HERE, 'device')
  expect(item().itemGeo).toEqual(HERE)
})

test.each(['before', 'after'])('a copy too, if that is known %s the form is filled', async (when) => {
  const { locate, isReady, item } = await openForm('copy')
  if (when === 'after') await isReady()
  locate(HERE, 'device')
  await isReady()
  expect(item().itemGeo).toEqual(HERE)
})

test('an edit does not pretend to move a listing to a place that nobody knows', async () => {
  const { isReady, item, answerAlert } = await openForm('edit')
  await isReady()
  fireEvent.click(screen.getByRole('checkbox', { name: 'Update to my current location' }))
  await answerAlert("couldn't find out where you are")
  expect(item().editUseOriginalGeo).toBe(true)
})
