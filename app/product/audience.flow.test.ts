import { expect, test } from 'vitest'
import { startAppWithSession } from '../../testing/app/appSession'
import { openMarket } from '../../testing/market'
import { type Person, registeredPerson } from '../../testing/people'
import { logout } from '../account/session/logout'
import { timeHelper } from '../i18n/timeHelper'
import { getEntity } from '../store/entities/entitySelectors'
import { getInterestedUserTypedIds, productInterestAction } from './interest/productInterest'
import { fetchLastDaysProductViewData, selectProductView } from './viewCounts/productView'

async function ownerOfSeenListing() {
  const { post, seller, reader } = await openMarket()
  const lamp = await post('lamp')
  const view = { product_typed_id: lamp.id, viewed_at: Date.now() - 86_400_000, is_my_product: false }
  const open = (person: Person) =>
    person.call('tolvane:saveProductViewHistory_v2', { product_view_histories: [view] })
  await open(reader)
  const { dispatch, getState } = await startAppWithSession({ as: seller })
  const visit = () =>
    Promise.all([
      dispatch(productInterestAction.fetchProductInterestTolvaneUsers(lamp.id)),
      dispatch(fetchLastDaysProductViewData(lamp._id, 'glance', 90)),
    ])
  const held = () => ({
    people: getInterestedUserTypedIds(getState(), lamp.id),
    days: selectProductView(getState(), lamp._id),
  })
  return { reader, open, visit, held, dispatch, getState }
}

test('each visit adds the people who have come since, and renews the days', async () => {
  const { reader, open, visit, held, getState } = await ownerOfSeenListing()
  await visit()
  const late = await registeredPerson()
  await open(late)
  await visit()

  const { people, days = [] } = held()
  expect(people).toEqual([reader.reference.id, late.reference.id])
  expect(getEntity(getState(), 'tolvane_user', late.id)).not.toBeNull()
  expect([days.length, days.at(-1)?.date]).toEqual([90, timeHelper.getDate(Date.now(), 'YYYY-MM-DD')])
  expect(days.filter(({ count }) => count > 0)).toMatchObject([{ count: 2 }])
})

test('a logout forgets both', async () => {
  const { visit, held, dispatch } = await ownerOfSeenListing()
  await visit()
  await dispatch(logout())
  expect(held()).toEqual({ people: [], days: undefined })
})
