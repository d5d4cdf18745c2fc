import { test } from 'vitest'
import { ownAddress, ownNumber, PASSWORD } from '../../testing/accounts'
import { ownPlace } from '../../testing/people'
import { chatsTab, inboxRow, message, say, unreadChats } from '../deals/chatSteps'
import { postListing } from '../listings/sellSteps'
import { button, heading, openPhone, pullToRefresh, tab } from '../phone/phone'
import {
  createProfile,
  field,
  giveName,
  logInByPhone,
  openLoginDialog,
  pickProfilePhoto,
} from './signInSteps'

// Nothing is prepared backstage here: all that these three see, one of them has made in the app.
test('three newcomers come in by e-mail, by phone and with a name alone, and meet over a bicycle', async () => {
  const newPhone = { place: await ownPlace(), isNew: true }
  const [ben, ada] = await Promise.all([openPhone(newPhone), openPhone(newPhone)])
  const bicycle = /^Green bicycle,/

  await Promise.all([openLoginDialog(ben), openLoginDialog(ada)])
  await button(ben, 'Continue with Email').tap()
  await field(ben, 'What’s your name?').fill('Ben Fisher')
  await field(ben, 'What’s your email?').fill(ownAddress())
  await field(ben, 'Create a password').fill(PASSWORD)
  await pickProfilePhoto(ben)
  await button(ben, 'Continue').tap()
  await logInByPhone(ada, ownNumber())
  await createProfile(ada, 'Ada Lovelace')
  await Promise.all([heading(ben, 'Ben F.').waitFor(), heading(ada, 'Ada L.').waitFor()])

  await postListing(ben, 'Green bicycle', '45')
  await chatsTab(ben).tap()
  await tab(ada, 'Discover').tap()
  await pullToRefresh(ada)
  await button(ada, bicycle).tap()
  await ada.getByRole('checkbox', { name: 'Save this item' }).first().tap()
  await button(ada, /^Hi/).last().tap()
  await inboxRow(ben, 'Hi')
    .getByRole('img', { name: /^1 unread/ })
    .waitFor()
  await say(ada, 'Does it have lights?')

  await inboxRow(ben, 'Does it have lights?').waitFor()
  await unreadChats(ben).toBe('1')
  await inboxRow(ben, 'Ada L.').tap()
  await say(ben, 'Front and back')
  await message(ada, 'Front and back').waitFor()
  await button(ben, 'Back').tap()
  await unreadChats(ben).toBeUndefined()

  const guest = await openPhone(newPhone)
  await button(guest, bicycle).tap()
  await button(guest, /^Hi/).last().tap()
  await giveName(guest, 'Cleo')
  await inboxRow(ben, 'Cleo').waitFor()

  await tab(ben, 'My Shop').tap()
  await button(ben, bicycle).tap()
  await button(ben, 'Ada L.').waitFor()
})
