import { formatDisplayFullName } from '../../contract/people/nameRules'
import type { Asset } from '../../contract/values'
import { recordAsset } from '../assets/assets'
import type { Context } from '../context'
import { json, sql } from '../database/sql'
import { diceFor } from '../dice'
import { giveWebName } from '../links/webNames'
import { featureListing } from '../people/featuredListing'
import { createPerson, movePerson } from '../people/people'
import { pointFrom } from '../places/geometry'
import { type ExamplePerson, examplePeople, personId } from './examplePeople'
import { DAY_MS, listingId } from './insertListings'

export interface Portrayed {
  person: ExamplePerson
  avatar: Asset
  cover: Asset
}

async function insertPerson(context: Context, { person, avatar, cover }: Portrayed) {
  const { fullName, introduction, verified, shop, phone, email, messagesFrom, absence } = person
  const id = personId(person)
  const dice = diceFor(`person ${fullName}`)
  const daysAgo = (least: number, most: number) => new Date(Date.now() - dice.between(least, most) * DAY_MS)
  const shownName = formatDisplayFullName(fullName)
  const isClosed = absence === 'closed'

  const { tolvane_user } = await createPerson(context, {
    anonymous: false,
    id,
    createdAt: daysAgo(120, 900),
    profile: {
      display_full_name: shownName,
      display_first_name: shownName.replace(/ .*/, ''),
      introduction,
      profilePic: await recordAsset(context, avatar, id),
      profileCoverPic: await recordAsset(context, cover, id),
      shop_name: shop?.name,
      theme: shop?.theme,
      website_url: person.website,
      countryCode: '44',
      is_snoozed: absence === 'snoozed',
      is_shutdown: isClosed,
      ...Object.fromEntries(verified.map((kind) => [`${kind}_verified`, true])),
    },
    account: isClosed
      ? { active_state: 'closed' }
      : {
          fullName,
          username: phone,
          email,
          login_channels: verified.filter((kind) => kind !== 'location'),
          dont_discover_me_by_phone_number: false,
          dm_control: messagesFrom && [messagesFrom],
        },
  })
  const lastSeen = absence ? daysAgo(31, 40) : daysAgo(0, 1)
  await context.query(sql`update person set last_seen_at = ${lastSeen} where id = ${id}`)
  if (isClosed) return
  if (person.features) await featureListing(context, id, listingId({ name: person.features }))
  await movePerson(
    context,
    id,
    pointFrom(context.settings.homePlace, dice.between(300, 4000), dice.between(0, 360)),
  )
  await giveWebName(context, tolvane_user, shop?.name ?? shownName)
}

export async function insertPeople(context: Context, people: readonly Portrayed[]): Promise<void> {
  for (const portrayed of people) await insertPerson(context, portrayed)

  const dice = diceFor('follows')
  const ids = examplePeople.filter(({ absence }) => absence !== 'closed').map(personId)
  const follows = ids.flatMap((follower_id) =>
    ids
      .filter((other) => other !== follower_id && dice.chance(0.55))
      .map((followed_id) => ({
        follower_id,
        followed_id,
        created_at: new Date(Date.now() - dice.between(1, 100) * DAY_MS),
      })),
  )
  await context.query(
    sql`insert into follow select * from jsonb_populate_recordset(null::follow, ${json(follows)})`,
  )
}
