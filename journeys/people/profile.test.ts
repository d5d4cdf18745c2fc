import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { records } from '../../testing/backstage'
import { outgoing } from '../../testing/chats'
import { sellerWithRatings } from '../../testing/deals'
import { ownPlace, type Person, registeredPerson } from '../../testing/people'
import { message } from '../deals/chatSteps'
import { button, heading, openPhone, seeDialog, tab } from '../phone/phone'
import { choosePhoto, confirmAlert, field } from './signInSteps'

const shopOf = (person: Person) => `/?v_ms_action=profile/${person.id}`

const openTrust = (page: Page) => page.getByRole('tab', { name: /^Trust/ }).tap()

test('a seller dresses the shop and pins feedback, and a visitor finds it so, follows and says hi', async () => {
  const { seller, reader, centre, post, deals } = await sellerWithRatings(2)
  await Promise.all([post('Oak stool'), post('Brass telescope')])
  await records.update(
    { recordType: 'tolvane_user', _id: deals[0]?.buyer.id ?? '' },
    { display_full_name: 'Olive F.' },
  )

  const owner = await openPhone({ as: seller, place: centre })
  await tab(owner, 'My Shop').tap()
  await button(owner, 'Edit My Shop').tap()
  await field(owner, 'Business Name').fill('Odds and Ends')
  await field(owner, 'Website Link').fill('example.com/odds')

  await button(owner, /^Featured Listing/).tap()
  await owner.getByRole('checkbox', { name: /^Brass telescope/ }).tap()
  expect(await owner.getByRole('checkbox', { name: /^Sold thing/ }).count()).toBe(0)
  await button(owner, 'Confirm').tap()
  await button(owner, /^Featured Listing.*Brass telescope/).waitFor()

  await button(owner, 'Shop colours').tap()
  await button(owner, 'Shop Header').tap()
  await owner.getByRole('radio', { name: 'Indigo' }).tap()
  await button(owner, 'Save').dblclick()
  await button(owner, 'Save').waitFor({ state: 'detached' })
  await button(owner, 'Upload cover photo').tap()
  await choosePhoto(owner)
  await button(owner, 'Done').tap()
  await heading(owner, 'Odds and Ends').waitFor()
  await button(owner, 'Upload cover photo').first().waitFor({ state: 'detached' })

  await openTrust(owner)
  await button(owner, 'Pin Feedback').tap()
  await owner.getByRole('checkbox', { name: 'Pin the feedback from Olive F.' }).tap()
  await button(owner, 'Done (1)').tap()
  await owner.getByRole('img', { name: 'Pinned' }).waitFor()

  const visitor = await openPhone({ as: reader, place: centre, path: shopOf(seller) })
  await visitor.getByText('Active now').waitFor()
  await visitor.getByRole('link', { name: 'example.com/odds' }).waitFor()
  await button(visitor, /^FEATURED.*Brass telescope/).waitFor()
  // Black could not be read on indigo.
  const title = heading(visitor, 'Odds and Ends')
  expect(await title.evaluate((text) => getComputedStyle(text).color)).toBe('rgb(255, 255, 255)')

  await openTrust(visitor)
  const raters = visitor.getByRole('link', { name: /^(Olive|Robin)/ })
  await expect.poll(() => raters.allTextContents()).toEqual(['Olive F.', 'Robin T.'])
  await button(visitor, 'Show the feedback given in return').first().tap()
  await visitor.getByText('sold', { exact: true }).waitFor()
  await button(visitor, 'Back').tap()

  await button(visitor, 'Follow').tap()
  await button(visitor, '1 Follower').waitFor()
  await button(visitor, 'Hi').tap()
  await expect.poll(() => records.count('message', { sender: reader.reference, content: 'Hi' })).toBe(1)
  await button(visitor, 'Back').tap()
  await button(visitor, 'Message').waitFor()

  await button(visitor, 'More').tap()
  await visitor.getByRole('menuitem', { name: 'Unfollow Odds and Ends' }).tap()
  await button(visitor, 'Unfollow').tap()
  await button(visitor, '0 Followers').waitFor()
})

test('a new shop asks a stranger to log in, and tells a member why no message can be sent until one comes', async () => {
  const [place, reader] = [await ownPlace(), await registeredPerson()]
  const keeper = await registeredPerson({ account: { dm_control: ['nobody'] } })
  const stranger = await openPhone({ place, path: shopOf(keeper) })
  await stranger.getByText('Robin T. has no listings currently available').waitFor()
  expect(await stranger.getByText('items are all sold').count()).toBe(0)
  await button(stranger, 'Hi').tap()
  await (await seeDialog(stranger)).getByText('Continue with Mobile').waitFor()

  const member = await openPhone({ as: reader, place, path: shopOf(keeper) })
  // The button is grey until the back end has answered, and a tap on it does nothing.
  await expect
    .poll(async () => {
      await button(member, 'Hi')
        .tap({ timeout: 1000 })
        .catch(() => {})
      return member.getByRole('alertdialog').count()
    })
    .toBe(1)
  await confirmAlert(member, 'does not allows direct messages from anyone')

  const allowed = member.waitForResponse((reply) =>
    /directchat_check_permission/.test(reply.request().postData() ?? ''),
  )
  await keeper.call('tolvane:directchat_send_message_v1', {
    ...outgoing('direct:normal', 'Tea?'),
    recipient_id: reader.id,
  })
  await allowed
  await button(member, 'Message').tap()
  await message(member, 'Tea?').waitFor()
})
