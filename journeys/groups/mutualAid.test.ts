import { expect, test } from 'vitest'
import { ownPlace } from '../../testing/people'
import { chatsTab, inboxRow, message, named } from '../deals/chatSteps'
import { confirmAlert } from '../people/signInSteps'
import { button, heading, openPhone, passSplash } from '../phone/phone'

test('whoever keeps their position to themselves says where they help', async () => {
  const page = await openPhone({ as: await named('Dora'), place: null })
  await button(page, 'Offer help').tap()
  await button(page, 'Continue').tap()
  await confirmAlert(page, "We couldn't find out where you are")
  await button(page, /I live locally at/).tap()
  await button(page, 'Apply').tap()
  await button(page, /I live locally at.+/).waitFor()
  await button(page, 'Continue').tap()
  await heading(page, 'Thank you').waitFor()
})

test('somebody offers help, and a neighbour who taps the offer is in a chat with them', async () => {
  const place = await ownPlace()
  const [helper, neighbour] = await Promise.all([named('Hana'), named('Ned')])
  const hana = await openPhone({ as: helper, place })

  await button(hana, 'Offer help').tap()
  const option = (name: string) => hana.getByRole('checkbox', { name })
  for (const name of ['shopping', 'mail', 'chat', 'supplies']) await option(name).tap()
  await button(hana, 'Continue').tap()
  await confirmAlert(hana, 'Please choose at least one way to help!')
  await option('shopping').tap()
  await button(hana, 'Continue').tap()
  await heading(hana, 'Thank you').waitFor()
  await button(hana, 'Close').tap()
  await button(hana, /^Hana/).waitFor()

  const ned = await openPhone({ as: neighbour, place })
  await button(ned, 'See all').first().tap()
  await heading(ned, 'Help Nearby').waitFor()
  const offer = button(ned, /^Hana/).last()
  await offer.locator('img').first().waitFor()
  await offer.tap()
  await ned.getByText('STAY SAFE:').waitFor()
  await ned.getByPlaceholder('Stay safe ...').fill('Could you bring milk?')
  await button(ned, 'Send').tap()
  await chatsTab(hana).tap()
  await inboxRow(hana, 'Could you bring milk?').waitFor()

  const post = await helper.call('tolvane:mutual_aid:query_mutual_aid_by_id', null)
  expect(post).toMatchObject({ help_with_shopping: true, help_with_mail: false })
  await ned.goto(String(post.branch_path))
  await passSplash(ned)
  await message(ned, 'Could you bring milk?').waitFor()

  const away = await ownPlace()
  await hana.context().setGeolocation({ latitude: away.lat, longitude: away.lng })
  await hana.goto('/')
  await passSplash(hana)
  await button(hana, /^Hana/).tap()
  await heading(hana, 'Edit').waitFor()
  await option('mail').tap()
  await button(hana, 'Continue').tap()
  await heading(hana, 'Thank you').waitFor()
  const edited = await helper.call('tolvane:mutual_aid:query_mutual_aid_by_id', null)
  expect(edited).toMatchObject({ help_with_mail: true, geo: post.geo })
})
