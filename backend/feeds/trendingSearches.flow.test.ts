import { expect, onTestFinished, test } from 'vitest'
import type { LatLng } from '../../contract/values'
import { backstage, runSql } from '../../testing/backstage'
import { openMarket } from '../../testing/market'
import { anonymousPerson, outboxOf, type Person, registeredPerson, stranger } from '../../testing/people'
import { pointFrom } from '../places/geometry'

async function search(
  person: Person,
  geo_location: LatLng,
  keyword: string,
  excluded_product_ids: string[] = [],
) {
  await person.call('tolvane:searchProducts', {
    geo_location,
    limit: 1,
    keywords: [keyword],
    category_ids: [],
    optional_category_ids: [],
    excluded_product_ids,
    start_price: null,
    end_price: null,
  })
  // The search is counted a moment after its answer.
  const counted = () =>
    runSql`select from search_made where person_id = ${person.id} and phrase = ${keyword.toLowerCase().replace(/ +/, ' ')}`
  if (excluded_product_ids.length === 0) await expect.poll(counted).not.toHaveLength(0)
}

const personWithPhone = () => registeredPerson({ profile: { mobile_verified: true } })

/** Something that three people sell. */
async function searchedByThree(place: LatLng, keyword: string, excluded?: string[]) {
  const { post } = await openMarket()
  for (const _ of [1, 2, 3]) await post(keyword, { by: await personWithPhone() })
  for (const _ of [1, 2, 3]) await search(await personWithPhone(), place, keyword, excluded)
}

const trending = async (around: LatLng, limit: number, offset = 0) =>
  (await stranger().call('tolvane:esGetTrendingSearchesPaginated', around, limit, offset)).ok.map(
    Object.values,
  )

test('what several people sell trends once three have typed it, ahead of the stock phrases', async () => {
  const place = { lat: 35, lng: -40 }
  // The same place serves again when the test is repeated.
  onTestFinished(async () => {
    await runSql`delete from search_made where lat = ${place.lat}`
  })
  const [one, two] = await Promise.all([personWithPhone(), personWithPhone()])
  await searchedByThree(place, 'Garden  Gnome')
  await search(one, place, 'garden gnome')
  await searchedByThree(place, 'sofa')
  await searchedByThree(place, 'related', ['some'])
  for (const _ of [1, 2, 3]) await search(await personWithPhone(), place, 'john smith steals')
  for (const person of [one, two]) await search(person, place, 'my secret')
  await runSql`update search_made set day = day - 1 where person_id = ${one.id}`
  await search(one, place, 'my secret')

  expect(await trending(pointFrom(place, 90_000, 0), 4)).toEqual([
    ['garden gnome', 4],
    ['sofa', 3],
    ['bike', 3],
    ['pram', 3],
  ])
  expect(await trending(pointFrom(place, 110_000, 0), 1, 1)).toEqual([['sofa', 3]])
  const stock = await trending(pointFrom(place, 110_000, 0), 100)
  expect(stock.map(([, count]) => count).join('')).toBe('3'.repeat(10) + '2'.repeat(10) + '1'.repeat(10))
})

test('moving the asked position tells nothing of where in an area a phrase was searched', async () => {
  const middle = { lat: 30, lng: -45 }
  await searchedByThree(pointFrom(middle, 10_000, 0), 'north')
  await searchedByThree(pointFrom(middle, 10_000, 180), 'south')
  const top = async (metres: number) =>
    (await trending(pointFrom(middle, metres, 0), 2)).map(([phrase]) => phrase)
  expect([await top(99_900), await top(100_100)]).toEqual([
    ['north', 'south'],
    ['bike', 'sofa'],
  ])
})

test("once a week people with an account hear in the site's own words what is searched near them, unless they switched it off", async () => {
  const place = { lat: 25, lng: -50 }
  for (const keyword of ['canoe', 'tent']) await searchedByThree(place, keyword)
  const [regular, quiet, newcomer, visitor, remote] = await Promise.all([
    registeredPerson(),
    registeredPerson({ account: { trending_searches_notification_enabled: false } }),
    registeredPerson(),
    anonymousPerson(),
    registeredPerson(),
  ])
  const people = [regular, quiet, newcomer, visitor, remote]
  await runSql`update person set lng = ${place.lng}, lat = case id when ${remote.id} then -60 else ${place.lat} end
    where id = any(${people.map(({ id }) => id)})`
  await runSql`update priv_user set _created_at = now() - interval '8 days'
    where _id in (${regular.id}, ${quiet.id}, ${visitor.id}, ${remote.id})`
  await backstage.runChore('trendNews')
  await backstage.runChore('trendNews')
  expect(await Promise.all(people.map(({ id }) => outboxOf(id)))).toMatchObject([
    [{ subject: 'trending_searches_push', text: expect.stringContaining('looking for: tent. ') }],
    [],
    [],
    [],
    [],
  ])
})
