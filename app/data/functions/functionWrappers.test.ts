import { beforeEach, expect, test } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { replying, scriptBackend } from '../../../testing/app/scriptedBackend'
import { createAppStore } from '../../shell/createAppStore'
import type { AsyncThunk } from '../../store/action'
import { store } from '../../store/currentStore'
import { signUp, updateAUserWithAttributes } from './accountFunctions'
import { getServerTimeInMillis, queryTolvaneUserById } from './appFunctions'
import { fetchChatFeeds, fetchItemChat } from './chatFunctions'
import { sellerRequestPaypal } from './dealFunctions'
import { addItemToGroups, joinGroup, queryMyJoinedGroups, updateGroupInfo } from './groupFunctions'
import { productAddTeam } from './listingFunctions'

beforeEach(() => {
  installTestDevice({ os: 'ios' })
  createAppStore()
})

const geo = { lat: 1, lng: 2 }
const switches = { new_item_notification_enabled: false, friend_count: 3 }
const joinedGroups = () => queryMyJoinedGroups({ lastActiveAt: new Date(7), limit: 20, offset: 0 })

test.each<[string, () => AsyncThunk<unknown>, object]>([
  [
    'the platform with a phone number',
    () => signUp('447', '44'),
    { username: '447', countryCode: '44', platform: 'ios' },
  ],
  [
    'nothing but switches',
    () => updateAUserWithAttributes(switches),
    { new_item_notification_enabled: false },
  ],
  ['null for no time', () => fetchChatFeeds({ limit: 50 }), { limit: 50, updated_at_in_ms: null }],
  ['null for no group', () => joinGroup({ groupToken: 't' }), { group_typed_id: null, group_token: 't' }],
  [
    'a time in milliseconds',
    joinedGroups,
    { last_active_at_in_ms: 7, limit: 20, offset: 0, is_public: null, product_typed_id: null },
  ],
  [
    'only what changes, an empty text included',
    () => updateGroupInfo({ groupTypedId: 'group/g', name: '', description: null, assetId: '' }),
    { group_typed_id: 'group/g', name: '' },
  ],
  [
    "keys in snake case, beside the sender's position",
    () =>
      sellerRequestPaypal({
        topicTypelessId: 't',
        requestMessageTypelessId: 'r',
        benefitsMessageTypelessId: 'b',
        sender_geo: geo,
      }),
    {
      topic_typeless_id: 't',
      request_message_typeless_id: 'r',
      benefits_message_typeless_id: 'b',
      sender_geo: geo,
    },
  ],
])('sends %s', async (_, wrapper, sent) => {
  const requests = scriptBackend(replying({}))
  await store.dispatch(wrapper())
  expect(requests[0]?.body).toHaveProperty('args', [sent])
})

test.each<[string, () => AsyncThunk<unknown>, object, unknown]>([
  ['the time in milliseconds', getServerTimeInMillis, { message: 'OK', server_time: 12 }, 12_000],
  [
    'keys in camel case, on the top level only',
    () => productAddTeam({ groupTypedId: 'group/g', productTypedId: 'product/p' }),
    { group_tolvane_users: [{ mute_until: null }] },
    { groupTolvaneUsers: [{ mute_until: null }] },
  ],
  [
    'null and false for what a listing lacks',
    () => fetchItemChat({ productTypelessId: 'p' }),
    { product_images: [], is_promoted: true },
    {
      productImages: [],
      topic: null,
      productPromotion: null,
      isProductLikedByMe: false,
      isProductPromoted: true,
    },
  ],
  [
    'the groups from their misspelt key',
    () => addItemToGroups({ groupTypedIds: [], productTypedId: 'product/p' }),
    { grous: [] },
    { groups: [] },
  ],
  [
    'the further members of a list of groups under their own names',
    joinedGroups,
    { groups: [], joined_group_typed_ids: ['a'], team_added_group_typed_ids: ['b'] },
    { groups: [], joinedGroupTypedIds: ['a'], team_added_group_typed_ids: ['b'] },
  ],
])('answers %s', async (_, wrapper, reply, result) => {
  scriptBackend(replying(reply))
  expect(await store.dispatch(wrapper())).toEqual(result)
})

test.each<[string, () => AsyncThunk<unknown>, object]>([
  ['did not tell its time', getServerTimeInMillis, { message: 'busy', server_time: 12 }],
  ['user not found', () => queryTolvaneUserById('tolvane_user/nobody'), { tolvane_users: [] }],
])('"%s" fails after one attempt, without an alert', async (message, wrapper, reply) => {
  const requests = scriptBackend(replying(reply))
  await expect(store.dispatch(wrapper())).rejects.toThrow(message)
  expect(requests).toHaveLength(1)
  expect(store.getState().app.isAPIErrorAlertShowing).toBe(false)
})
