import { expect, test } from 'vitest'
import { backstage } from '../../testing/backstage'
import { minutesAgo, openMarket } from '../../testing/market'
import { registeredPerson } from '../../testing/people'
import { button, heading, openPhone, seeDialog, tab } from '../phone/phone'

/** Somebody who may boost listings anywhere: the places of tests lie outside every boost area. */
const booster = () => registeredPerson({ account: { allow_boost_anywhere: true } })

test('an owner boosts from the grid and sees the countdown, and a neighbour finds the listing brought forward', async () => {
  const [by, { post, centre }] = await Promise.all([booster(), openMarket()])
  for (let number = 1; number <= 6; number++) await post(`Teacup ${number}`)
  await post('Brass telescope', { by, metres: 900 })

  const seller = await openPhone({ as: by, place: centre })
  await tab(seller, 'My Shop').tap()
  await button(seller, 'Boost').tap()
  await seller
    .getByRole('radiogroup', { name: 'Within walking distance' })
    .getByRole('radio', { name: /3 days/ })
    .tap()
  await button(seller, 'Boost Now').dblclick()
  await heading(seller, 'Boost Plan Details').waitFor()
  await seller.getByText('3 days within walking distance').waitFor()
  expect(await seller.getByRole('timer').textContent()).toMatch(/^(3 DAYS|2 DAYS 23 HOURS)$/)

  const neighbour = await openPhone({ place: centre })
  await button(neighbour, /^Brass telescope.*Boosted/).waitFor()
  expect(await neighbour.getByTestId('product-cell').nth(3).textContent()).toContain('Brass telescope')
})

test('a listing that has not sold in a fortnight is brought up at the next start, and boosted from there', async () => {
  const [by, { post, centre }] = await Promise.all([booster(), openMarket()])
  await post('Oak stool', { by, createdAt: minutesAgo(15 * 24 * 60) })
  await backstage.runChore('boostPrompts')

  const seller = await openPhone({ as: by, place: centre })
  await (await seeDialog(seller, 'Sell faster!')).getByText('Oak stool').waitFor()
  await button(seller, 'Boost Now').tap()
  const plans = await seeDialog(seller, /^Boost your listing/)
  await plans.getByRole('button', { name: 'Boost Now' }).tap()
  await heading(seller, 'Boost Plan Details').waitFor()
  await button(seller, 'Back').tap()
  await button(seller, 'Boosted').waitFor()
  await button(seller, /^Oak stool/).tap()
  await button(seller, /^Boosted! ?(1 DAY|23 HOURS)/).waitFor()
})

test('an owner boosts on the page of the listing, which then shows the time that is left', async () => {
  const [by, { post, centre }] = await Promise.all([booster(), openMarket()])
  const { _id } = await post('Brass lamp', { by })
  const { short_url } = await by.call('tolvane:shortenUrl', 'product', _id, { utm_campaign: 'ProductLink' })

  const seller = await openPhone({ as: by, place: centre, path: short_url })
  await heading(seller, 'Brass lamp').waitFor()
  await button(seller, 'Boost').last().tap()
  await seller
    .getByRole('radiogroup', { name: 'Beyond walking distance' })
    .getByRole('radio', { name: /7 days/ })
    .tap()
  await button(seller, 'Boost Now').tap()
  await heading(seller, 'Boost Plan Details').waitFor()
  await button(seller, 'Back').tap()
  await button(seller, /^Boosted! ?(7 DAYS|6 DAYS 23 HOURS)/).waitFor()
})
