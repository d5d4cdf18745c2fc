import sharp from 'sharp'
import { expect, test } from 'vitest'
import { asset, reference } from '../../../contract/values'
import { ErrorCode } from '../../../contract/wire/errors'
import { saveFile } from '../../../device/storage/files'
import { scriptBackend, unreachable } from '../../../testing/app/scriptedBackend'
import { startApp } from '../../../testing/app/startApp'
import { records } from '../../../testing/backstage'
import { anonymousPerson, registeredPerson } from '../../../testing/people'
import { aUserSignup, logout, queryMyself } from '../functions/accountFunctions'
import { uploadAssetAction } from './backendActions'
import { backendClient } from './backendClient'
import {
  flagUser,
  getProductIdByWebName,
  queryGroupTolvaneUserByGroup,
  queryGroupTolvaneUserRecord,
  saveMuteSettings,
} from './recordOperations'

test('a session is kept on the device, and its token is refused after the logout', async () => {
  const { dispatch } = await startApp()
  const { auth_response, priv_user } = await dispatch(aUserSignup())
  if (auth_response) await backendClient.setSession(auth_response)
  await backendClient.configure()
  expect(backendClient.currentUserId).toBe(priv_user._id)
  expect((await dispatch(queryMyself())).priv_user).toMatchObject({
    id: priv_user.id,
    createdAt: expect.any(Date),
  })

  await dispatch(logout())
  await expect(dispatch(queryMyself())).rejects.toMatchObject({
    error: { code: ErrorCode.AccessTokenNotAccepted },
  })
  await backendClient.clearSession()
  await backendClient.configure()
  expect(backendClient.accessToken).toBeNull()
})

test('an upload whose answer was lost is stored once, and keeps its local file', async () => {
  const { dispatch } = await startApp({ as: await anonymousPerson() })
  const picture = await sharp({ create: { width: 8, height: 6, channels: 3, background: 'red' } })
    .jpeg()
    .toBuffer()
  const file = await saveFile(new Blob([new Uint8Array(picture)], { type: 'image/jpeg' }), {
    name: 'image.jpg',
  })
  const local = asset({ name: 'image.jpg', url: file.url, contentType: 'image/jpeg', file })

  const realFetch = fetch
  const send = (request: RequestInit) => realFetch(`${backendClient.settings.endPoint}asset`, request)
  let lost: { result?: { name: string } } = {}
  scriptBackend(async (request) => {
    lost = await (await send(request)).json()
    return unreachable(request)
  }, send)

  const uploaded = await dispatch(uploadAssetAction(local))
  expect(uploaded).toMatchObject({ name: lost.result?.name, contentType: 'image/jpeg', file })
  const served = await (await realFetch(uploaded.url)).arrayBuffer()
  expect(await sharp(served).metadata()).toMatchObject({ width: 8, height: 6 })
})

test('records are found by their references, come with what is included, and are saved', async () => {
  const me = await registeredPerson()
  const { dispatch } = await startApp({ as: me })
  const group = await records.insert('group', { name: 'Allotments', is_public: true, member_count: 1 })
  await records.insert('group_tolvane_user', {
    group: reference('group', group.id),
    tolvane_user: me.reference,
    role: 'member',
  })

  const [membership] = await dispatch(queryGroupTolvaneUserByGroup(group.id))
  expect(membership?.$transient?.tolvane_user?._id).toBe(me.id)
  const muteUntilDate = new Date('2031-01-02T03:04:05.678Z')
  if (membership) await dispatch(saveMuteSettings({ groupTolvaneUser: membership, muteUntilDate }))
  const ids = { groupTypedId: group.id, tolvaneUserTypedId: me.reference.id }
  expect(await dispatch(queryGroupTolvaneUserRecord(ids))).toMatchObject({ mute_until: muteUntilDate })
  expect(await dispatch(getProductIdByWebName('no-such-listing'))).toBeNull()
})

test('a report names the person and gives the public no access', async () => {
  const [me, other] = await Promise.all([registeredPerson(), registeredPerson()])
  const { dispatch } = await startApp({ as: me })
  const { id } = await dispatch(flagUser(other.id, 'Rude'))
  expect(await records.get('flaggedUser', id)).toMatchObject({
    user: other.reference,
    ownerID: me.id,
    access: [],
  })
})
