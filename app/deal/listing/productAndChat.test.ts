import { beforeEach, expect, test } from 'vitest'
import { placeOfBuyer } from '../../../contract/blur'
import { CATEGORY_IDS, STATUS_SOLD } from '../../../contract/listings/listingRecords'
import { makeRecord, type RecordOf } from '../../../contract/records'
import { geoPoint, reference, type TypedId } from '../../../contract/values'
import { installTestDevice } from '../../../device/testing'
import { sampleProduct, sampleTopic, sampleUser } from '../../../testing/sampleRecords'
import { translate } from '../../i18n/translate'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { updateEntities, updateTopicTolvaneUsers } from '../../store/entities/entityActions'
import { distanceText } from './distanceText'
import { validCounterOffer } from './listingDialogs'
import { menuEntries, type ProductActionMenuProps } from './ProductActionMenu'
import { permissionsOf, selectProductAndChat } from './productAndChat'

beforeEach(() => installTestDevice().restore)

const person = (id: string) => reference('tolvane_user', id)
const invitation = (guest: string, host: string) =>
  makeRecord('topic_tolvane_user', guest, {
    topic: reference('topic', 't'),
    tolvane_user: person(guest),
    invited_by: person(host),
  })

test.each<[string, TypedId<'topic'> | undefined, object]>([
  ['seller', undefined, { myRole: 'seller', themTypedId: null, topic: null, isThemBlocked: false }],
  ['seller', 'topic/t', { myRole: 'seller', themTypedId: 'tolvane_user/buyer', isThemBlocked: false }],
  ['buyer', undefined, { myRole: 'buyer', topicTypedId: 'topic/t', isThemBlocked: true }],
  ['newcomer', undefined, { myRole: 'buyer', topic: null, productBuyerTypedId: 'tolvane_user/newcomer' }],
  [
    'friend',
    'topic/t',
    { myRole: 'member', etSenderType: 'buying_team', themTypedId: 'tolvane_user/seller' },
  ],
  ['helper', 'topic/t', { myRole: 'member', etSenderType: 'selling_team' }],
  ['distant', 'topic/t', { myRole: 'team-member', etSenderType: 'team_listing_member' }],
])('%s, with the topic %s', (me, topicTypedId, expected) => {
  const { dispatch, getState } = createAppStore()
  dispatch(updateEntities([sampleProduct('bike'), sampleTopic('t'), sampleUser('buyer')]))
  const guests = [
    invitation('friend', 'buyer'),
    invitation('helper', 'seller'),
    invitation('distant', 'unknown'),
  ]
  dispatch(updateTopicTolvaneUsers(guests))
  dispatch(action(ActionTypes.PRIV_USER_MERGE_ATTRIBUTES, { meTolvaneUserTypedId: person(me).id }))
  dispatch(action(ActionTypes.BLOCK_USER, { tolvaneUserTypelessId: 'seller' }))

  expect(selectProductAndChat(getState(), { productTypedId: 'product/bike', topicTypedId })).toMatchObject(
    expected,
  )
})

test('a chat is about the listing that it names itself, whatever a link says', () => {
  const { dispatch, getState } = createAppStore()
  dispatch(updateEntities([sampleProduct('bike'), sampleProduct('camera'), sampleTopic('t')]))
  const address = { productTypedId: 'product/camera', topicTypedId: 'topic/t' } as const
  expect(selectProductAndChat(getState(), address)).toMatchObject({
    productTypedId: 'product/bike',
    product: { id: 'product/bike' },
  })
})

const sold = { product_status: STATUS_SOLD }
const job = { category: reference('category', CATEGORY_IDS.jobs), specific_data: { job_type: 'x' } }
type State = Parameters<typeof permissionsOf>[0]['derivedTopicState']

const labelsOf = (props: Partial<ProductActionMenuProps>) =>
  menuEntries({ product: sampleProduct('bike'), ...props } as ProductActionMenuProps)
    .slice(1)
    .map(({ mfKey, mfArgs }) => translate(mfKey, mfArgs))

test.each<[State, Partial<RecordOf<'product'>>, string[]]>([
  ['state_listing', {}, ['Edit Item', 'Remove this item']],
  ['state_product_removed', { disabled: true }, ['Add item back for sale']],
  ['state_product_removed', { disabled: true, ...job }, ['Add duplicate listing']],
  ['state_sold', sold, ['Add item back for sale']],
  ['state_sold', { ...sold, inventory_state: 'quantity', inventory: 0 }, ['Add item back for sale']],
  ['state_sold', { ...sold, inventory_state: 'quantity', inventory: 2 }, []],
  ['state_sold', { inventory_state: 'ever_green' }, ['Edit Item', 'Remove this item']],
  ['state_other_confirmed_exchange', sold, ['Add duplicate item for sale!']],
  ['state_ended', { ...sold, is_shutdown: true }, []],
])('the menu of the owner in %s of %o', (derivedTopicState, changes, expected) => {
  const view = { product: sampleProduct('bike', changes), myRole: 'seller', derivedTopicState } as const
  const isProductSold = changes.product_status === STATUS_SOLD
  expect(labelsOf({ ...view, ...permissionsOf(view), isProductSold })).toEqual(expected)
})

const [FLAG_ITEM, FLAG_USER] = ['Flag inappropriate item', 'Flag inappropriate user']

test.each<[Partial<ProductActionMenuProps>, string[]]>([
  [{ myRole: 'seller', isChat: true, isProductSold: true }, ['Block this user', FLAG_USER]],
  [
    { myRole: 'buyer', isThemBlocked: true, showPaypalOrderStatus: true, canCancelDeal: true },
    ['Unblock this user', FLAG_ITEM, FLAG_USER, 'Transaction Details', 'Cancel this deal'],
  ],
  [
    { myRole: 'buyer', isChat: true, searchAlert: { name: 'bikes', enabled: true } },
    ['Block this user', FLAG_ITEM, FLAG_USER, 'Remove alert for "bikes"', 'Archive'],
  ],
  [{ myRole: 'member' }, [FLAG_ITEM, 'Leave Conversation']],
  [{ myRole: 'team-member' }, [FLAG_ITEM]],
])('the menu for %o', (props, expected) => {
  expect(labelsOf(props)).toEqual(expected)
})

test('an offer must be worth a coin', () => {
  const { dispatch } = createAppStore()
  const amounts = [0.005, 500, 0.004, 0, -1, Number.NaN]
  expect(amounts.filter((amount) => dispatch(validCounterOffer(amount, sampleProduct('bike'))))).toEqual([
    0.005, 500,
  ])
})

test.each([
  [50, 'km', '4 mins walk from you'],
  [2400, 'km', '29 mins walk from you'],
  [2610, 'km', '2.6 km from you'],
  [2610, 'mi', '1.7 miles from you'],
] as const)('%i metres in %s', (metres, unit, text) => {
  const here = { lat: 0, lng: 0 }
  const { lat, lng } = placeOfBuyer(here)
  const listing = {
    geo: geoPoint({ lat: 1, lng: 0 }),
    display_geo: geoPoint({ lat: lat + metres / 111_195, lng }),
  }
  expect(distanceText(here, listing, unit)).toBe(text)
})
