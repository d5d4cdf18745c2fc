import { expect, test } from 'vitest'
import { ownAddress } from '../../testing/accounts'
import { backstage, runSql } from '../../testing/backstage'
import { minutesAgo, openMarket } from '../../testing/market'
import { outboxOf, registeredPerson } from '../../testing/people'

test('once a week people hear how much is new near them, each in the ways that they have left on', async () => {
  const { centre, post } = await openMarket()
  await Promise.all([
    post('Lamp'),
    post('Desk'),
    post('Gone', { disabled: true }),
    post('Far', { metres: 30_000 }),
  ])
  await post('Old', { createdAt: minutesAgo(8 * 24 * 60) })
  const email = ownAddress()
  const people = await Promise.all([
    registeredPerson(),
    registeredPerson({
      profile: { email_verified: true },
      account: { email, tolvane_weekly_notification_enabled: false },
    }),
  ])
  const ids = people.map(({ id }) => id)
  await runSql`update person set lat = ${centre.lat}, lng = ${centre.lng} where id = any(${ids})`
  await runSql`update priv_user set _created_at = now() - interval '11 days' where _id = any(${ids})`
  await backstage.runChore('listingNews')
  await backstage.runChore('listingNews')

  const heardBy = async (receiver: string) =>
    (await outboxOf(receiver)).filter(({ text }) => text.includes('listed near you'))
  const text = expect.stringMatching(/^2 things/)
  expect(await Promise.all([...ids, email].map(heardBy))).toMatchObject([
    [{ subject: 'weekly', text }],
    [],
    [{ text }],
  ])
})
