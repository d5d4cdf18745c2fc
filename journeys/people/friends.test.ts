import { expect, test } from 'vitest'
import { emailPerson, ownNumber } from '../../testing/accounts'
import { numbersFrom } from '../../testing/addressBooks'
import { runSql } from '../../testing/backstage'
import { openMarket } from '../../testing/market'
import { ownPlace, registeredPerson } from '../../testing/people'
import { chatsTab, inboxRow, named } from '../deals/chatSteps'
import { pressInAlert } from '../deals/dealSteps'
import { button, heading, openPhone } from '../phone/phone'
import { importContacts, logInByEmail } from './signInSteps'

test('two neighbours follow each other, and one sends the other a listing', async () => {
  const [market, ann, bob] = await Promise.all([openMarket(), named('Ann'), emailPerson()])
  await market.post('Pogo stick', { by: ann })
  await ann.call('tolvane:update_user', { geo: market.centre })
  await bob.call('tolvane:update_user', { full_name: 'Bob Fisher' })
  const [anns, bobs] = await Promise.all([
    openPhone({ as: ann, place: market.centre }),
    openPhone({ place: market.centre }),
  ])
  await button(anns, 'Invite Friends').tap()
  await button(anns, '0 Followers').waitFor()

  // Bob's tap waits for his login.
  await button(bobs, 'Invite Friends').tap()
  await button(bobs, 'Follow Ann T.').dblclick()
  await logInByEmail(bobs, bob.email)
  await button(bobs, 'Following Ann T.').waitFor()

  await button(anns, '1 Follower').tap()
  await heading(anns, 'Followers').waitFor()
  await button(anns, 'Follow Bob F.').tap()
  await button(bobs, 'Friends Ann T.').waitFor()

  await button(anns, 'Back').tap()
  await heading(anns, 'Invite').waitFor()
  await button(anns, 'Back').tap()
  await chatsTab(anns).tap()
  await button(anns, 'Share Pogo stick').tap()
  await button(anns, 'Tolvane').tap()
  await anns.getByRole('checkbox', { name: 'Bob F.' }).tap()
  await button(anns, 'Share').tap()

  await button(bobs, 'Friends Ann T.').tap()
  await pressInAlert(bobs, 'Unfollow')
  await button(bobs, 'Follow Ann T.').waitFor()
  await button(bobs, 'Back').tap()
  await chatsTab(bobs).tap()
  await inboxRow(bobs, 'Ann T.').waitFor()
})

test('an address book of 5,000 is matched, searched and offered card by card', async () => {
  const [username = '', popular = '', ...others] = numbersFrom(`4474${ownNumber().slice(4, 8)}0000`, 5000)
  const [me, member] = await Promise.all([
    registeredPerson(),
    registeredPerson({ account: { username, dont_discover_me_by_phone_number: false } }),
  ])
  await runSql`insert into address_book values (${member.id}, ${popular})`
  const page = await openPhone({ as: me, place: await ownPlace() })
  await button(page, 'Invite Friends').tap()
  await button(page, /^My Contacts/).tap()
  await button(page, 'Allow Access').tap()
  await importContacts(page, [
    ['Zoe Member', username],
    ['Zoe Popular', popular],
    ...others.map((number, index): [string, string] => [`Neighbour ${index}`, number]),
  ])

  await heading(page, 'My Contacts').waitFor()
  const list = page.getByTestId('contact-list')
  const rows = list.getByRole('button', { name: /^Invite / })
  expect(await rows.first().getAttribute('aria-label')).toBe('Invite Zoe Popular')
  await list.evaluate((scroller) => scroller.scroll({ top: scroller.scrollHeight }))
  await list.getByText('Neighbour 999', { exact: true }).waitFor()
  expect(await rows.count()).toBeLessThan(100)
  await page.getByRole('searchbox').fill('zoe')
  await expect.poll(() => rows.count()).toBe(1)

  await button(page, 'Back').tap()
  await heading(page, 'Invite').waitFor()
  await button(page, 'Back').tap()
  await chatsTab(page).tap()
  const cards = page.getByTestId('inbox-list').getByTestId('invite-widget')
  const onTop = () => cards.getByText(/Invite (Zoe|Neighbour)/).allInnerTexts()
  await expect.poll(onTop).toEqual([expect.stringContaining('Zoe Popular')])
  await button(page, 'Skip').tap()
  await expect.poll(onTop).toEqual([expect.stringContaining('Neighbour')])
  await button(page, 'Back to the contact before').tap()
  await expect.poll(onTop).toEqual([expect.stringContaining('Zoe Popular')])
})
