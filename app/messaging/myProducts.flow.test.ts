import { expect, test } from 'vitest'
import { startAppWithSession } from '../../testing/app/appSession'
import { holdReplies } from '../../testing/app/scriptedBackend'
import { openMarket } from '../../testing/market'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { fetchMyProducts, prependProduct, selectProductTypedIds } from './myProducts'

test('a listing that was posted while my listings were under way stands first among them', async () => {
  const { centre, seller, post } = await openMarket()
  const { dispatch, getState } = await startAppWithSession({ as: seller })
  dispatch(
    action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, { location: centre, source: 'device', type: 'fresh' }),
  )
  const older = await post('Lamp', { createdAt: new Date(0) })
  const { held, deliver } = holdReplies('queryProductsOfUser')
  const loading = dispatch(fetchMyProducts({ refresh: true }))
  await expect.poll(() => held).toHaveLength(1)
  const posted = await post('Chair')
  dispatch(prependProduct({ productTypedId: posted.id }))
  deliver()
  await loading
  expect(selectProductTypedIds(getState())).toEqual([posted.id, older.id])
})
