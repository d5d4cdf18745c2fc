import sharp from 'sharp'
import { expect, test } from 'vitest'
import { saveFile } from '../../../device/storage/files'
import { startAppWithSession } from '../../../testing/app/appSession'
import { records } from '../../../testing/backstage'
import { inboxOf, outgoing } from '../../../testing/chats'
import { AT_SEA, anonymousPerson, type Person, refusal, registeredPerson } from '../../../testing/people'
import { logout } from '../../account/session/logout'
import { getCurrentRoute } from '../../navigation/navigation'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getEntity } from '../../store/entities/entitySelectors'
import { type MutualAidRequest, mutualAidsAction } from './mutualAidsAction'

const { applyCustomLocation, deleteMutualAid, goToMutualAid, submitMutualAid } = mutualAidsAction

const ADDRESS = { route: 'Mill Lane', formattedAddress: '12 Mill Lane, Leeds', postalCode: 'LS11 5QP' }
const HELP = { shopping: true, mail: false, chat: true, supplies: false }

async function appOf(person: Person | undefined, isMutualAidActive = true) {
  const app = await startAppWithSession({ as: person })
  app.dispatch(
    action(ActionTypes.APP_DID_FETCH_FEATURE_FLAGS, { isMutualAidActive, isNHSBannerActive: false }),
  )
  const png = await sharp({ create: { width: 4, height: 4, channels: 3, background: 'pink' } })
    .png()
    .toBuffer()
  const { url } = await saveFile(new Blob([new Uint8Array(png)]), { name: 'snapshot.png' })
  const request = {
    geo: AT_SEA,
    detailedLocation: ADDRESS,
    helpWith: HELP,
    screenshotUri: url,
    screenshotShareUri: url,
  }
  const submit = (changes: Partial<MutualAidRequest> = {}) =>
    app.dispatch(submitMutualAid({ ...request, ...changes }))
  return { ...app, submit, route: () => getCurrentRoute(app.getState()) }
}

async function postOf(author: Person) {
  const post = await (await appOf(author)).submit()
  if (!post) throw new Error('Nothing was posted')
  return post
}

const lookUp = (reader: Person, id: string | null) =>
  reader.call('tolvane:mutual_aid:query_mutual_aid_by_id', id)
const answer = (reader: Person, mutual_aid_id: string) =>
  reader.call('tolvane:mutual_aid:start_direct_topic', { mutual_aid_id })
const write = (sender: Person, recipient: Person) =>
  sender.call('tolvane:directchat_send_message_v1', {
    ...outgoing('direct:normal', 'Milk?'),
    recipient_id: recipient.id,
  })

test('a second post replaces the first under the same id and link, until it is deleted', async () => {
  const author = await registeredPerson()
  const { dispatch, getState, submit } = await appOf(author)
  dispatch(applyCustomLocation(AT_SEA))
  const first = await submit()
  expect(first).toMatchObject({
    helpWith: HELP,
    detailedLocation: ADDRESS,
    branch_path: expect.stringMatching(/^\/l\//),
  })
  expect(getState().mutualAids).toEqual({ myMutualAid: first })

  const second = await submit({ helpWith: { ...HELP, mail: true }, detailedLocation: { route: 'Holbeck' } })
  expect(second).toMatchObject({ id: first?.id, branch_path: first?.branch_path, help_with_mail: true })
  expect(second?.detailedLocation).toEqual({ route: 'Holbeck' })

  await dispatch(deleteMutualAid())
  expect(getState().mutualAids).toEqual({ myMutualAid: null })
  expect(await lookUp(author, null)).toEqual({})
})

test('nothing is posted when the second picture is refused', async () => {
  const author = await registeredPerson()
  const { getState, submit } = await appOf(author)
  const { url } = await saveFile(new Blob(['no picture']), { name: 'snapshot.png' })
  await expect(submit({ screenshotShareUri: url })).rejects.toBeDefined()
  expect([getState().mutualAids, await lookUp(author, null)]).toEqual([{}, {}])
})

test('the picked place is gone for the next person on the phone', async () => {
  const { dispatch, getState } = await appOf(await registeredPerson())
  dispatch(applyCustomLocation(AT_SEA))
  await dispatch(logout())
  expect(getState().mutualAids).toEqual({})
})

test('others learn neither the address nor the exact point', async () => {
  const post = await postOf(await registeredPerson())
  const seen = await lookUp(await anonymousPerson(), post._id)
  expect(seen).toMatchObject({ id: post.id, branch_path: post.branch_path })
  expect(seen.geo).not.toEqual(post.geo)
  expect(JSON.stringify(seen)).not.toMatch(/Mill Lane|5QP/)
})

test("offering help opens my own post or an empty form, and somebody else's post the chat with them", async () => {
  const [author, neighbour] = await Promise.all([registeredPerson(), registeredPerson()])
  const post = await postOf(author)
  const form = (mutualAid: unknown) => ({ routeName: 'FEED_EDIT_MUTUAL_AIDS_PAGE', params: { mutualAid } })
  const open = async (person: Person, id?: string) => {
    const app = await appOf(person)
    await app.dispatch(goToMutualAid(id))
    return app
  }
  expect((await open(author)).route()).toMatchObject(form({ id: post.id }))
  expect((await open(author, post._id)).route()).toMatchObject(form({ id: post.id }))
  expect((await open(neighbour)).route()).toMatchObject(form(null))

  const { route, getState } = await open(neighbour, post.id)
  const directTopicTypedId = (await inboxOf(neighbour)).find((row) => row.feed_type === 'direct')
    ?.direct_topic?.id
  expect(route()).toMatchObject({
    routeName: 'DirectChatPage',
    params: { directTopicTypedId, fromMutualAid: true },
  })
  expect(getEntity(getState(), 'tolvane_user', author.reference.id)).not.toBeNull()
  expect((await inboxOf(author)).filter((row) => row.feed_type === 'direct')).toEqual([])
})

test.each([
  ['the switch is off', { isOn: false, loggedIn: true, parked: 0 }],
  ['the switch is off for a visitor', { isOn: false, loggedIn: false, parked: 0 }],
  ['it is the cover', { isOn: true, loggedIn: true, $type: 'mutual-aids-cover', parked: 0 }],
  ['a visitor has yet to log in', { isOn: true, loggedIn: false, parked: 1 }],
])(
  'nothing opens when %s',
  async (_, given: { isOn: boolean; loggedIn: boolean; $type?: string; parked: number }) => {
    const { dispatch, getState, route } = await appOf(
      given.loggedIn ? await registeredPerson() : undefined,
      given.isOn,
    )
    const before = route()
    await dispatch(goToMutualAid(null, given))
    expect(route()).toEqual(before)
    expect(getState().authPendingAction.pendingActions).toHaveLength(given.parked)
  },
)

test('who accepts messages from nobody is still reached through their post, while it stands', async () => {
  const [author, neighbour] = await Promise.all([registeredPerson(), registeredPerson()])
  await write(neighbour, author)
  await records.update(await records.require('priv_user', author.id), { dm_control: ['nobody'] })
  const post = await postOf(author)
  await expect(write(neighbour, author)).rejects.toThrow('nobody_can_dm_recipient')

  const chat = await answer(neighbour, post._id)
  const authorIsLeft = chat.left_tolvane_user?.id === author.reference.id
  expect(chat).toMatchObject({
    left_has_mutual_aid: authorIsLeft,
    right_has_mutual_aid: !authorIsLeft,
    last_message_id: expect.anything(),
  })
  await write(neighbour, author)

  await author.call('tolvane:mutual_aid:delete_mutual_aid')
  await expect(write(neighbour, author)).rejects.toThrow('nobody_can_dm_recipient')
  await expect(answer(neighbour, post._id)).rejects.toMatchObject(refusal('NotFound'))
})

test('a post is not answered across a block, by its author or without an account', async () => {
  const [author, blocked] = await Promise.all([registeredPerson(), registeredPerson()])
  const post = await postOf(author)
  await records.insert('blocked_user', { block_by: author.id, block_user: blocked.id })
  expect(await lookUp(blocked, post._id)).toEqual({})
  await expect(answer(blocked, post._id)).rejects.toThrow('sender_is_blocked_by_recipient')
  for (const person of [author, await anonymousPerson()])
    await expect(answer(person, post._id)).rejects.toMatchObject(refusal('NotAllowed'))
  expect(await author.query('direct_topic')).toEqual([])
})
