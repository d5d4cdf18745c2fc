import { expect, test } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { isBegun } from './sellItem'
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
