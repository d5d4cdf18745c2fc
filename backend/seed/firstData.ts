import { recordAsset } from '../assets/assets'
import type { Context, Services } from '../context'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import type { Settings } from '../settings'
import { insertBasics, updateCategories, updateOptions } from './basics'
import { exampleGroups } from './exampleGroups'
import { exampleListings } from './exampleListings'
import { drawOffers, insertOffers } from './exampleOffers'
import { examplePeople, personId } from './examplePeople'
import { insertAlerts } from './insertAlerts'
import { insertDeals } from './insertDeals'
import { groupId, insertGroups } from './insertGroups'
import { insertListings, listingId } from './insertListings'
import { insertPeople } from './insertPeople'
import { drawAvatar, drawCover, drawEmblem, drawListing } from './pictures/drawPictures'
import { storeClip, storePicture } from './pictures/storePicture'

export type FirstDataPart = 'basics' | 'examples'

export const isFilled = async ({ query }: Queries, part: FirstDataPart) =>
  (await query(sql`select from first_data where part = ${part}`)).length > 0

/** Does the slow work that needs no database, and returns the step that writes the records. */
type Preparation = (settings: Settings) => Promise<(context: Context) => Promise<void>>

const prepareBasics: Preparation = async (settings) => {
  const { image } = await storePicture(
    settings,
    'support',
    await drawAvatar('smiling-face-with-smiling-eyes', 0),
  )
  return (context) => insertBasics(context, image)
}

const prepareExamples: Preparation = async (settings) => {
  const people = await Promise.all(
    examplePeople.map(async (person, index) => {
      const avatar = await storePicture(
        settings,
        `avatar ${personId(person)}`,
        await drawAvatar(person.face, index + 1),
      )
      const cover = await storePicture(
        settings,
        `cover ${personId(person)}`,
        await drawCover(person.things, index + 5),
      )
      return { person, avatar: avatar.image, cover: cover.image }
    }),
  )
  const listings = await Promise.all(
    exampleListings.map(async (listing) => {
      const views = await drawListing(listing.name, listing)
      const stored = views.map(async (view, order) => ({
        ...(await storePicture(settings, `view ${order} ${listingId(listing)}`, view)),
        video: order === 0 && listing.clip ? await storeClip(settings, listing.clip) : null,
      }))
      return [listing.name, await Promise.all(stored)] as const
    }),
  )
  const groups = await Promise.all(
    exampleGroups.map(async (example, index) => {
      const { image } = await storePicture(
        settings,
        `emblem ${groupId(example)}`,
        await drawEmblem(example.emoji, index),
      )
      return { example, image }
    }),
  )
  const offers = await drawOffers(settings)
  return async (context) => {
    await insertPeople(context, people)
    for (const { image, video } of listings.flatMap(([, pictures]) => pictures)) {
      await recordAsset(context, image)
      if (video) await recordAsset(context, video)
    }
    await insertListings(context, new Map(listings), settings.homePlace)
    await insertGroups(context, groups, settings.homePlace)
    await insertDeals(context)
    await insertOffers(context, offers, settings.homePlace)
    await insertAlerts(context)
  }
}

/** All or nothing. Of two processes that start together, the one that writes the mark fills. */
async function fillOnce(
  services: Services,
  part: FirstDataPart,
  prepare: Preparation,
): Promise<FirstDataPart[]> {
  if (await isFilled(services.database, part)) return []
  const insert = await prepare(services.settings)
  return services.transaction(
    async (context) => {
      const marked = await context.query(
        sql`insert into first_data values (${part}) on conflict do nothing returning 1`,
      )
      if (marked.length === 0) return []
      await insert(context)
      return [part]
    },
    { takesLong: true },
  )
}

/** Returns the parts that were still missing. Examples never mingle with the listings of real people. */
export async function fillFirstData(services: Services): Promise<FirstDataPart[]> {
  const basics = await fillOnce(services, 'basics', prepareBasics)
  await services.transaction(updateCategories)
  await services.transaction(updateOptions)
  if (!services.settings.exampleData) return basics
  const listings = await services.database.query(sql`select from product limit 1`)
  return listings.length > 0
    ? basics
    : [...basics, ...(await fillOnce(services, 'examples', prepareExamples))]
}
