import { expect, test } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { GeolocationState } from '../../store/appLevel/geolocation'
import { isBegun, placeToSend, type SellItemState, sellItemInitialState } from './sellItem'
import { sellItemAction } from './sellItemAction'

test('a form that is open before the currency is known takes it over, until there is a price', () => {
  installTestDevice()
  const { dispatch, getState } = createAppStore()
  const arriveWhere = (currencyCode: string) => {
    dispatch(action(ActionTypes.UPDATE_CURRENCY, { currencyCode }))
    return getState().sellItem
  }
  dispatch(sellItemAction.reset())
  const item = arriveWhere('JPY')
  expect([item.itemCurrencySymbol, isBegun(item)]).toEqual(['¥', false])
  dispatch(sellItemAction.updateSimpleInput({ itemPriceNumber: 5000 }))
  expect(arriveWhere('EUR').itemCurrencyCode).toBe('JPY')

  dispatch(sellItemAction.reset())
  dispatch(sellItemAction.updateCurrency('USD'))
  expect(arriveWhere('GBP').itemCurrencyCode).toBe('USD')
})

const HERE = { lat: 53, lng: 2 }
const stored = { itemGeo: { lat: 51, lng: 0 }, itemAddress: 'Marsh Lane' }
const here = { itemGeo: HERE, itemAddress: null }
const nowhere = { itemGeo: null, itemAddress: null }
const edit = { ...stored, editingProductTypeId: 'product/p' } as const

test.each<
  [string, Partial<SellItemState>, GeolocationState['source'], GeolocationState['type'], object | null]
>([
  ['a new listing is sold where the device is', {}, 'device', 'fresh', here],
  ['so is a copy', stored, 'device', 'fresh', here],
  ['nothing is sold where the device was in the last run', stored, 'device', 'cache', nowhere],
  ['nor where its network is', stored, 'geoip', 'fresh', nowhere],
  [
    'what has been given a place is sold there',
    { ...stored, didChangeLocation: true },
    'device',
    'fresh',
    stored,
  ],
  ['an edited listing stays where it was', edit, 'device', 'fresh', null],
  [
    'an edited listing that is to move along is sold where the device is',
    { ...edit, editUseOriginalGeo: false },
    'device',
    'fresh',
    here,
  ],
])('%s', (_, fields, source, type, place) => {
  const { geolocation } = createAppStore().getState()
  const state = {
    sellItem: { ...sellItemInitialState, ...fields },
    geolocation: { ...geolocation, lastKnownGeolocation: HERE, source, type },
  }
  expect(placeToSend(state)).toEqual(place && expect.objectContaining(place))
})
