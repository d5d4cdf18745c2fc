import { expect, test } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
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

const place = { itemGeo: { lat: 51, lng: 0 }, itemAddress: 'Marsh Lane' }
const edit = { ...place, editingProductTypeId: 'product/p' } as const

test.each<[string, Partial<SellItemState>, object | null]>([
  [
    'a copy takes the position of the device, without the address of the original',
    place,
    { itemAddress: null },
  ],
  ['what has been given a place is sold there', { ...place, didChangeLocation: true }, place],
  ['an edited listing stays where it was', edit, null],
  [
    'an edited listing that is to move along does',
    { ...edit, editUseOriginalGeo: false },
    { itemAddress: null },
  ],
])('%s', (_, fields, sent) => {
  expect(placeToSend({ ...sellItemInitialState, ...fields })).toEqual(sent && expect.objectContaining(sent))
})
