import { expect, test } from 'vitest'
import { geoPoint } from '../../contract/values'
import { foundedGroup } from '../../testing/groups'
import { ownPlace, registeredPerson } from '../../testing/people'
import { storedListing } from '../../testing/storedRecords'
import { button, heading, openPhone } from '../phone/phone'

test('a member comes by the link and lists an item; what the admin does shows at once', async () => {
  const place = await ownPlace()
  const [ada, ben] = await Promise.all([
    registeredPerson(),
    registeredPerson({ profile: { display_full_name: 'Ben B.' } }),
  ])
  const group = await foundedGroup([ada], { geolocation: place })
  await storedListing(ben, { name: 'Garden fork', geo: geoPoint(place) })
  const [admin, member] = await Promise.all([
    openPhone({ as: ada, place, path: `/open/${group.id}` }),
    openPhone({ as: ben, place, path: group.branch_path }),
  ])

  await button(member, 'Sell in Group').click()
  await member.getByRole('checkbox', { name: /^Garden fork/ }).click()
  await button(member, 'Add 1 listing').click()
  await button(member, /^My Listings in Group\s*1$/).waitFor()
  await button(admin, /^Garden fork/).waitFor()

  await button(member, 'Chat').click()
  await button(member, /^Allotment friends\s*2 People$/).waitFor()
  await button(member, 'Info').last().click()
  await heading(member, 'People (2)').waitFor()
  expect(await member.getByRole('textbox', { name: 'Name of group' }).count()).toBe(0)

  const decide = async (step: string) => {
    await button(admin, /^Ben B\./).click()
    await admin.getByText(step).click()
    await button(admin, /^Confirm$/i).click()
  }
  await button(admin, 'Info').click()
  await admin.getByRole('textbox', { name: 'Name of group' }).fill('Spades')
  await decide('Make Admin')
  await member.getByRole('textbox', { name: 'Name of group' }).waitFor()

  // The info page and the chat close by themselves.
  await decide('Remove this user')
  await heading(member, 'This group is private').waitFor()
  await button(admin, 'Close').click()
  await heading(admin, 'Spades').waitFor()
  await expect.poll(() => button(admin, /^Garden fork/).count()).toBe(0)
})
