import { expect, test } from 'vitest'
import { ownAddress } from '../../../testing/accounts'
import { startAppWithSession } from '../../../testing/app/appSession'
import { holdReplies } from '../../../testing/app/scriptedBackend'
import { outboxOf, registeredPerson } from '../../../testing/people'
import { getMe, getMyTypedId } from '../../store/currentUser'
import { PrivUserRecordStore } from '../../store/storage/privUserRecordStore'
import { storage } from '../../store/storage/storage'
import { blockUserIfNotEmailVerified } from '../gates/emailGate'
import { meTolvaneUser } from './meTolvaneUser'
import { updateAnonymousUser, updateWithAttributes } from './ownRecords'
import { updateTheme } from './shopTheme'
import { changeTolvaneUserCount } from './userCounters'

test('a change reaches the server, the store and the device; privacy switches move at once', async () => {
  const person = await registeredPerson({ profile: { shop_name: 'Old things', introduction: 'Hello' } })
  const { dispatch, getState } = await startAppWithSession({ as: person })
  const saving = dispatch(
    updateWithAttributes({
      fullName: 'ada lovelace',
      shopName: null,
      introduction: '',
      dm_control: 'nobody',
      hide_items_from_friends: true,
      remind_push_messages: false,
    }),
  )
  const privacy = { dm_control: ['nobody'], hide_items_from_friends: true }
  expect(getState().privUser).toMatchObject({ ...privacy, remind_push_messages: null })

  await saving
  expect(getState().privUser).toMatchObject({ ...privacy, remind_push_messages: false })
  expect(getMe(getState())).toMatchObject({ shop_name: 'Old things', introduction: '' })
  expect(await storage.getProfileDisplayFullName()).toBe('Ada L.')
})

test('privacy switches whose saves fail go back to what the server has, also when the saves overlap', async () => {
  const person = await registeredPerson({ account: { dm_control: ['everyone'] } })
  const { dispatch, getState } = await startAppWithSession({ as: person })
  const refused = { websiteUrl: 'no address' }
  await Promise.allSettled([
    dispatch(updateWithAttributes({ ...refused, dm_control: 'nobody', hide_items_from_friends: true })),
    dispatch(updateWithAttributes({ ...refused, dm_control: 'my_followers' })),
  ])
  expect(getState().privUser).toMatchObject({ dm_control: ['everyone'], hide_items_from_friends: null })
})

test('a reply that comes behind the one to a later change takes nothing back', async () => {
  const { dispatch, getState } = await startAppWithSession({ as: await registeredPerson() })
  const { held, deliver } = holdReplies('hide_items_from_friends')
  const earlier = dispatch(updateWithAttributes({ hide_items_from_friends: true }))
  await expect.poll(() => held).toHaveLength(1)
  await dispatch(updateWithAttributes({ remind_push_messages: false, shopName: 'Old things' }))
  deliver()
  await earlier
  const switches = { hide_items_from_friends: true, remind_push_messages: false }
  expect(getState().privUser).toMatchObject(switches)
  expect(await PrivUserRecordStore.getFromStorage()).toMatchObject(switches)
  expect(meTolvaneUser.fields.shop_name).toBe('Old things')
})

test('nor does one about the switches of an anonymous person', async () => {
  const { dispatch, getState } = await startAppWithSession()
  await dispatch(updateAnonymousUser({ new_item_notification_enabled: true }))
  const { held, deliver } = holdReplies('general_tolvane_announcements')
  const earlier = dispatch(updateAnonymousUser({ general_tolvane_announcements: false }))
  await expect.poll(() => held).toHaveLength(1)
  await dispatch(updateAnonymousUser({ new_item_notification_enabled: false }))
  deliver()
  await earlier
  expect(getState().anonymousUser.new_item_notification_enabled).toBe(false)
})

test('an anonymous person has notification switches, but no shop theme', async () => {
  const { dispatch, getState } = await startAppWithSession()
  await dispatch(updateAnonymousUser({ new_item_notification_enabled: false }))
  expect(getState().anonymousUser.new_item_notification_enabled).toBe(false)
  await expect(dispatch(updateTheme({ theme: {} }))).rejects.toThrow()
})

test('a shop theme shows before the server has it', async () => {
  const person = await registeredPerson()
  const { dispatch, getState } = await startAppWithSession({ as: person })
  const theme = { background: '#112233' }
  const saving = dispatch(updateTheme({ theme }))
  expect(getMe(getState())?.theme).toEqual(theme)
  await saving
  expect((await person.call('tolvane:get_myself')).tolvane_user.theme).toEqual(theme)
})

test('a counter is moved or set, and never falls below zero', async () => {
  const { dispatch, getState } = await startAppWithSession()
  const change = (delta: number, absolute?: number) => {
    dispatch(changeTolvaneUserCount(getMyTypedId(getState()), 'product_like_count', delta, absolute))
    return getMe(getState())?.product_like_count
  }
  expect([change(-1), change(2), change(1, 7), change(1, 0)]).toEqual([0, 2, 7, 0])
})

test('the e-mail gate stops only whom the server marked, and offers the mail again', async () => {
  expect((await startAppWithSession()).dispatch(blockUserIfNotEmailVerified())).toBe(false)

  const email = ownAddress()
  const person = await registeredPerson({ account: { email, should_blocked_for_not_email_verified: true } })
  const { dispatch, device, answerAlert } = await startAppWithSession({ as: person })
  expect(dispatch(blockUserIfNotEmailVerified())).toBe(true)
  await answerAlert('Please verify your email', 'Resend')
  await expect.poll(device.toast).toBe('Verification email sent')
  await expect.poll(() => outboxOf(email)).toHaveLength(1)
})
