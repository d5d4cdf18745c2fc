import { expect, test } from 'vitest'
import { records } from '../../testing/backstage'
import { foundedGroup } from '../../testing/groups'
import { openMarket, referenceTo } from '../../testing/market'
import { loseAnswers } from '../../testing/network'
import { registeredPerson } from '../../testing/people'
import { confirmAlert, field } from '../people/signInSteps'
import { button, heading, openPhone, pressBack, seeDialog } from '../phone/phone'

const named = (name: string) =>
  registeredPerson({
    profile: { display_first_name: name, display_full_name: `${name} T.`, mobile_verified: true },
  })

async function openLanding(options: Parameters<typeof openPhone>[0]) {
  const page = await openPhone(options)
  await button(page, 'Tolvane Groups').tap()
  await heading(page, 'YOUR GROUPS').scrollIntoViewIfNeeded()
  return page
}

test('a private group is founded and a follower invited, and the lists of both follow what the other does', async () => {
  const [ada, ben, { post, centre }] = await Promise.all([named('Ada'), named('Ben'), openMarket()])
  await Promise.all([post('Garden fork', { by: ben }), ben.call('tolvane:followTolvaneUser', ada.id)])
  const [founder, member] = await Promise.all([
    openLanding({ as: ada, place: centre }),
    openLanding({ as: ben, place: centre }),
  ])
  await member.getByText("You're missing out!").waitFor()

  await loseAnswers(founder, 'tolvane:create_group', 3)
  await button(founder, 'My Family').tap()
  await button(founder, 'Next').last().tap()
  await confirmAlert(founder, 'internet connection')
  await button(founder, 'Close').tap()
  await button(founder, 'My Family').tap()
  await button(founder, 'Next').last().dblclick()
  await heading(founder, 'Add People to Group').waitFor()
  expect(await founder.evaluate(() => String(getSelection())), 'What the second click selected').toBe('')
  await button(founder, 'Tolvane').tap()
  await founder.getByRole('checkbox', { name: /Ben T\./ }).tap()
  await button(founder, 'Invite Friends to Group').tap()
  await button(founder, 'Done').tap()
  expect(await records.find('group_tolvane_user', { tolvane_user: ada.reference })).toHaveLength(1)

  await button(member, /^My Family Private Group/).tap()
  await button(member, 'Sell in Group').tap()
  await member.getByRole('checkbox', { name: /^Garden fork/ }).tap()
  await button(member, 'Add 1 listing').tap()
  await button(founder, /^My Family Private Group Ben updated/).tap()
  await button(founder, /^Garden fork/).waitFor()

  await button(member, 'Back').tap()
  await button(member, /^My Family Private Group/).waitFor()
  await button(founder, 'Info').tap()
  await button(founder, /^Ben T\./).tap()
  await button(founder, 'Remove this user').tap()
  await button(founder, /^Confirm$/i).tap()
  await member.getByText("You're missing out!").waitFor()
})

test('a seller founds a team under a listing, lets it help, and takes it off again', async () => {
  const { seller, post, centre } = await openMarket()
  const listing = await post('Brass lamp')
  const teams = () => records.find('product_team', { product: referenceTo(listing) })
  const page = await openPhone({ as: seller, place: centre })
  await button(page, /^Brass lamp/).tap()

  await button(page, 'Create New Team').tap()
  await field(page, 'Group Name').fill('Lamp lighters')
  await button(page, 'Next').last().tap()
  await heading(page, 'Add People to Group').waitFor()
  // Back skips the form, which would found the team once more.
  await pressBack(page)
  await button(page, 'Add Lamp lighters').tap()
  await button(page, 'Added Lamp lighters').waitFor()
  expect(await teams()).toHaveLength(1)

  await button(page, 'Socially verified by team of 1 person').tap()
  await heading(page, /^Edit/).waitFor()
  await button(page, 'Added Lamp lighters').tap()
  await button(page, 'Remove').tap()
  await button(page, 'Add Lamp lighters').waitFor()
  expect(await teams()).toEqual([])
})

test('a visitor finds a group by a word, and is asked to log in before founding one', async () => {
  const { centre } = await openMarket()
  await foundedGroup([await named('Ada')], { name: 'Quince growers', is_public: true, geolocation: centre })
  const page = await openLanding({ place: centre })
  await button(page, /^Quince growers/).waitFor()

  await button(page, 'Search for a group').tap()
  await page.getByRole('searchbox').fill('quince')
  await button(page, /^Quince growers .*1 Person/).tap()
  await heading(page, 'Quince growers').waitFor()
  await button(page, 'Back').tap()
  await button(page, 'Clear text').tap()
  await button(page, 'Create Group').tap()
  await (await seeDialog(page)).getByText('Continue with Mobile').waitFor()
})

test('a group that is founded from the search for groups is shown among mine', async () => {
  const page = await openLanding({ as: await named('Ada'), place: (await openMarket()).centre })
  await button(page, 'Search for a group').tap()
  await button(page, 'Create Group').tap()
  await field(page, 'Group Name').fill('Plum pickers')
  await button(page, 'Next').last().tap()
  await button(page, 'Done').tap()
  const founded = button(page, /^Plum pickers Ada updated/)
  await expect.poll(async () => (await founded.boundingBox())?.y).toSatisfy((y) => y > 0 && y < 600)
})
