import { randomUUID } from 'node:crypto'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { saveFile } from '../../../device/storage/files'
import { emailPerson } from '../../../testing/accounts'
import { startAppWithSession } from '../../../testing/app/appSession'
import { scriptBackend, unreachable } from '../../../testing/app/scriptedBackend'
import { registeredPerson } from '../../../testing/people'
import { v2_getUserLink } from '../../data/shareLinks'
import { getMe } from '../../store/currentUser'
import { completeWebsite } from './editProfile'
import { editProfileAction as edit } from './editProfileAction'

async function openForm() {
  const person = await registeredPerson({ profile: { introduction: 'Hello', shop_name: 'Old things' } })
  const app = await startAppWithSession({ as: person })
  await app.dispatch(edit.editProfilePageDidMount())
  return { ...app, person, done: () => app.dispatch(edit.onEditProfilePageDonePressed()) }
}

test('only what was changed is saved, pictures too, and my link is renewed', async () => {
  const { dispatch, getState, person, done, device } = await openForm()
  expect(getState().editProfile).toMatchObject({ fullName: 'Robin Tester', shopName: 'Old things' })
  await v2_getUserLink({ item: { _id: person.id } })
  await person.call('tolvane:update_user', { introduction: 'Written on another phone' })

  const create = { width: 40, height: 40, channels: 3, background: 'teal' } as const
  const photo = new Blob([new Uint8Array(await sharp({ create }).jpeg().toBuffer())])
  const email = `${randomUUID()}@example.com`
  dispatch(edit.onProfileCoverPicTaken(await saveFile(photo, { name: 'photo.jpg' })))
  dispatch(edit.onShopNameTextInputChangeText(''))
  dispatch(edit.onWebsiteTextInputChangeText('example.com'))
  dispatch(edit.onEmailTextInputChangeText(email))
  const saving = done()
  expect(getState().editProfile.isUpdatingProfile).toBe(true)
  await saving

  const me = getMe(getState())
  expect(me).toMatchObject({
    introduction: 'Written on another phone',
    shop_name: '',
    website_url: 'http://example.com',
  })
  expect([Boolean(me?.profileCoverPic), Boolean(me?.profilePic)]).toEqual([true, false])
  expect(getState().privUser.email).toBe(email)
  expect(device.toast()).toBe('Verification email sent')
  expect(getState().cachedDeepLink).toEqual({})
})

test('an untouched form sends nothing', async () => {
  const { done } = await openForm()
  const requests = scriptBackend(unreachable)
  await done()
  expect(requests).toEqual([])
})

test.each([
  ['Please fill in your full name', async () => edit.onFullNameTextInputChangeText(' Tolvane Support ')],
  ['Email is not valid', async () => edit.onEmailTextInputChangeText('robin@')],
  ['Email is occupied', async () => edit.onEmailTextInputChangeText((await emailPerson()).email)],
])('"%s" saves nothing and keeps the form', async (alert, mistake) => {
  const { dispatch, getState, person, done, answerAlert } = await openForm()
  dispatch(edit.onIntroductionTextInputChangeText('New words'))
  dispatch(await mistake())
  await expect(done()).rejects.toThrow()
  await answerAlert(alert)
  expect(getState().editProfile).toMatchObject({ introduction: 'New words', isUpdatingProfile: false })
  expect((await person.call('tolvane:get_myself')).tolvane_user.introduction).toBe('Hello')
})

test('my fresh records fill the form, but for what I have typed meanwhile', async () => {
  const { dispatch, getState, person } = await openForm()
  await person.call('tolvane:update_user', { shop_name: 'New things' })
  const opening = dispatch(edit.editProfilePageDidMount())
  dispatch(edit.onIntroductionTextInputChangeText('Typed early'))
  await opening
  expect(getState().editProfile).toMatchObject({ shopName: 'New things', introduction: 'Typed early' })
})

test.each([
  ['', ''],
  [' example.com ', 'http://example.com'],
  ['HTTPS://example.com', 'HTTPS://example.com'],
  ['javascript:alert(1)', 'http://javascript:alert(1)'],
])('the website "%s" becomes "%s"', (typed, completed) => {
  expect(completeWebsite(typed)).toBe(completed)
})
