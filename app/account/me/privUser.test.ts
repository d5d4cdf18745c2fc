import { expect, test } from 'vitest'
import type { PrivUser } from '../../../contract/people/peopleRecords'
import { makeRecord } from '../../../contract/records'
import { reference } from '../../../contract/values'
import { action, type PlainAction } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { privUser } from './privUser'

const after = (...actions: PlainAction[]) => actions.reduce(privUser, privUser(undefined, { type: 'init' }))

const update = (fields: Partial<PrivUser>) =>
  action(ActionTypes.UPDATE_PRIV_USER, {
    privUserRecord: makeRecord('priv_user', 'me', {
      is_anonymous: false,
      active_state: 'active',
      login_channels: [],
      pubsub_channel: 'c',
      ...fields,
    }),
    isLoadedFromRemote: true,
  })

test('an anonymous record gives ids and switches without signing in', () => {
  expect(
    after(update({ is_anonymous: true, remind_push_messages: false, track_firebase: false })),
  ).toMatchObject({
    initialized: true,
    loggedIn: false,
    meTolvaneUserTypedId: 'tolvane_user/me',
    remind_push_messages: false,
    trackFirebase: false,
    trackFacebook: true,
  })
})

test('nothing of an account outlives its logout or a missing record', () => {
  const signedIn = [
    update({ email: 'ada@example.com' }),
    action(ActionTypes.BLOCK_USER, { tolvaneUserTypelessId: 'x' }),
  ]
  const noRecord = action(ActionTypes.UPDATE_PRIV_USER, { privUserRecord: null, isLoadedFromRemote: true })
  expect(after(...signedIn, { type: 'LOGOUT_FULFILLED' })).toEqual(after())
  expect(after(...signedIn, noRecord)).toEqual({ ...after(), initialized: true })
})

test('merged attributes change known fields only', () => {
  const merged = after({
    type: ActionTypes.PRIV_USER_MERGE_ATTRIBUTES,
    payload: { dm_control: ['nobody'], stray: 1 },
  })
  expect(merged).toEqual({ ...after(), dm_control: ['nobody'] })
})

test.each([
  { blocks: [], blockedUsers: ['third'], blockedBy: ['third'] },
  {
    blocks: [{ block_by: 'me', block_user: 'buyer' }],
    blockedUsers: ['buyer', 'third'],
    blockedBy: ['third'],
  },
  {
    blocks: [{ block_by: 'buyer', block_user: 'me' }],
    blockedUsers: ['third'],
    blockedBy: ['buyer', 'third'],
  },
])(
  'a fetched chat with the blocks $blocks corrects the lists for its other side',
  ({ blocks, ...expected }) => {
    const topic = {
      product_owner: reference('tolvane_user', 'me'),
      product_buyer: reference('tolvane_user', 'buyer'),
    }
    const knownBlocks = after(
      action(ActionTypes.FETCHED_BLOCKED_USERS, { blockedUsers: ['buyer', 'third'], isRemote: false }),
      action(ActionTypes.FETCHED_BLOCKED_BY, { blockedBy: ['buyer', 'third'], isRemote: false }),
    )
    const state = privUser(knownBlocks, {
      type: ActionTypes.DID_FETCH_ITEM_CHAT_ALL,
      payload: { meTolvaneUserTypelessId: 'me', topic, blockedUsers: blocks, knownBlocks },
    })
    expect(state).toMatchObject(expected)
  },
)
