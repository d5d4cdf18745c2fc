import { ROLE_MEMBER } from '../../contract/groups/groupRecords'
import { STATUS_ACTIVE } from '../../contract/listings/listingRecords'
import { type Asset, geoPoint, type LatLng, reference, sameIds } from '../../contract/values'
import { recordAsset } from '../assets/assets'
import { postMessages } from '../chats/postMessages'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { diceFor } from '../dice'
import { pair } from '../groups/access'
import { foundGroup } from '../groups/details'
import { placeListings } from '../groups/listings'
import { giveWebName } from '../links/webNames'
import { addressInGazetteer } from '../places/gazetteer'
import { pointFrom } from '../places/geometry'
import { type ExampleGroup, exampleGroups } from './exampleGroups'
import { fixedId } from './fixedId'
import { clock, idOfListing, idOfPerson, settleRows } from './insertDeals'
import { DAY_MS } from './insertListings'

const LISTINGS_PER_MEMBER = 2

export const groupId = ({ name }: ExampleGroup) => fixedId(`group ${name}`)

function placeOf({ name }: ExampleGroup, centre: LatLng) {
  const dice = diceFor(`place of ${name}`)
  const point = pointFrom(centre, 300 + 9000 * dice.between(0, 1) ** 2, dice.between(0, 360))
  return { geo: geoPoint(point), location: addressInGazetteer(point).name }
}

async function insertGroup(context: Context, example: ExampleGroup, image: Asset, centre: LatLng) {
  const { records } = context
  const { name, description, kind, isPrivate, teamOf, says } = example
  const dice = diceFor(`group ${name}`)
  const people = example.members.map(idOfPerson)
  const [founder = '', ...others] = people
  const foundedAt = Date.now() - dice.between(40, 90) * DAY_MS
  const { group, chat } = await foundGroup(
    context,
    founder,
    {
      name,
      description,
      group_type: kind,
      is_public: !isPrivate,
      image: await recordAsset(context, image),
      is_default_image: false,
      ...placeOf(example, centre),
    },
    { id: groupId(example), createdAt: new Date(foundedAt) },
  )
  await records.insertMany(
    'group_tolvane_user',
    others.map((id, index) => ({
      createdAt: new Date(foundedAt + (index + 1) * DAY_MS),
      fields: { ...pair(group._id, id), role: ROLE_MEMBER, mute_until: null },
    })),
  )
  await records.update(group, { member_count: people.length })
  await giveWebName(context, group, name)

  const onSale = await records.find(
    'product',
    sql`owner = any(${people}) and product_status = ${STATUS_ACTIVE} and not disabled`,
  )
  const listings = people.flatMap((id) =>
    dice.shuffled(onSale.filter(({ owner }) => sameIds(owner.id, id))).slice(0, LISTINGS_PER_MEMBER),
  )
  await placeListings(
    context,
    group._id,
    listings.map(({ _id }) => _id),
  )
  if (teamOf) {
    await records.insert('product_team', {
      product: reference('product', idOfListing(teamOf)),
      group: reference('group', group._id),
    })
  }

  const timeOf = clock(dice.between(4, 120), says.length)
  for (const [index, [who, content]] of says.entries()) {
    await postMessages(context, chat, [{ senderId: idOfPerson(who), type: 'group_normal', content }], {
      at: timeOf(index),
      isSilent: true,
    })
  }
  await settleRows(context, chat, {})
}

/** Call it after the example listings are there, and before the deals, whose chats a team takes part in. */
export async function insertGroups(
  context: Context,
  groups: { example: ExampleGroup; image: Asset }[],
  centre: LatLng,
) {
  for (const { example, image } of groups) await insertGroup(context, example, image, centre)
}

/** Moves the example groups. Copies would stand beside them in every member's inbox. */
export async function moveGroupsTo({ records }: Context, centre: LatLng) {
  for (const example of exampleGroups) {
    const group = await records.get('group', groupId(example))
    if (group) await records.update(group, placeOf(example, centre))
  }
}
