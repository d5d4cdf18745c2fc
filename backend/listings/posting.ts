import { isDeepStrictEqual } from 'node:util'
import { blurred, LISTING_BLUR_METRES, SHARED_POINT_METRES } from '../../contract/blur'
import { CATEGORY_IDS, NEW_LISTING, type SpecificData } from '../../contract/listings/listingRecords'
import {
  type ListingAsset,
  type ListingEdit,
  type ListingInput,
  type ListingPlace,
  type ListingStock,
  LONGEST_DESCRIPTION,
} from '../../contract/listings/listings'
import { specificKeysOf } from '../../contract/listings/listingVocabularies'
import type { Address } from '../../contract/listings/places'
import type { RecordOf } from '../../contract/records'
import { type Asset, geoPoint, type LatLng, reference } from '../../contract/values'
import { spendOwnAllowance } from '../api/allowances'
import type { Call } from '../api/call'
import { requireAsset } from '../assets/assets'
import { sql } from '../database/sql'
import { isSold } from '../deals/Deal'
import { endOutdatedOffers, endPayPalOffers } from '../deals/listingChats'
import { sellOut } from '../deals/sale'
import { SHOWN_POINT } from '../feeds/orders'
import { isAnyUnsent } from '../payPal/accounts'
import { isOf } from '../payPal/orderRows'
import { demandNotBeingPaid } from '../payPal/orders'
import { recountPeople } from '../people/counters'
import { isWithin } from '../places/areas'
import { addressOf, geocoderFor } from '../places/geocoder'
import { storedUnder } from '../records/ownIds'
import { malformed, namedRefusal, notAllowed, tellThePerson } from '../refusals'
import { announceListing } from './announcing'
import { requireOwnListing } from './audience'
import { tellChatsOfEdit } from './editNews'
import { writeKeywords } from './keywords'

/** "Fake" and "replica" alone are left out: people sell fake plants and replica engines. */
const PROBABLE_COUNTERFEIT =
  /\b(counterfeits?|knock[- ]?offs?|bootlegs?|(fake|replica) (designer|brand(ed)?|watch(es)?|handbags?|trainers)|1:1 (copy|replica)|mirror quality)\b/i

/** What a listing carries of its media, so that a feed needs no pictures' records. */
export function mediaFields(
  media: readonly { image: Asset; video?: Asset | null; width: number; height: number }[],
) {
  const [cover] = media
  return {
    // Small copies are made when they are asked for.
    firstProductImage: cover?.image,
    thumbnail: cover?.image,
    thumnail: cover?.image,
    firstImageWidth: cover?.width,
    firstImageHeight: cover?.height,
    is_first_media_video: Boolean(cover?.video),
    first_video_asset: media.find(({ video }) => video)?.video ?? null,
  }
}

async function mediaOf(call: Call, sent: readonly ListingAsset[]) {
  const media = []
  const own = call.caller.id
  for (const { image_asset_name, video_asset_name, image_width: width, image_height: height } of sent) {
    const image = await requireAsset(call, image_asset_name, 'image', own)
    const video = video_asset_name ? await requireAsset(call, video_asset_name, 'video', own) : null
    media.push({ image, video, width, height })
  }
  return media
}

function stockFields({ inventory_state, inventory }: Partial<ListingStock>) {
  if (!inventory_state) return {}
  if (inventory_state !== 'quantity') return { inventory_state, inventory: null }
  if (inventory === undefined) throw malformed('the quantity is missing')
  return { inventory_state, inventory }
}

type Content = Omit<ListingEdit, 'item_id' | 'stock_as_of'>

function specificDataOf(input: Content): SpecificData | null {
  const keys = specificKeysOf(input.item_category_id, input.car_selling_car === true)
  const given = keys.flatMap((key) =>
    input[key] === undefined || input[key] === null ? [] : [[key, input[key]]],
  )
  return keys.length > 0 ? Object.fromEntries(given) : null
}

async function contentOf(call: Call, input: Content) {
  if (PROBABLE_COUNTERFEIT.test(`${input.item_name}\n${input.item_description}`))
    throw namedRefusal('compliance_check_failed')
  // An older listing may have a longer description, and an edit sends it again. So the person is told in a sentence.
  if (input.item_description.length > LONGEST_DESCRIPTION)
    throw tellThePerson(`Please describe it in ${LONGEST_DESCRIPTION} characters or fewer.`)
  const category = await call.records.require('category', input.item_category_id)
  const media = await mediaOf(call, input.item_assets)
  const fields = {
    name: input.item_name,
    description: input.item_description.trim(),
    price: category._id === CATEGORY_IDS.jobs ? 0 : input.item_price,
    currency: input.item_currency_code,
    category: reference('category', category._id),
    ...stockFields(input),
    specific_data: specificDataOf(input),
    ...mediaFields(media),
  }
  return { fields, media }
}

async function shownPointFor({ query, caller }: Call, place: LatLng) {
  const [shared] = await query<LatLng>(sql`
    select display_geo_lat as lat, display_geo_lng as lng from product
    where owner = ${caller.id} and ${isWithin(SHOWN_POINT, place, SHARED_POINT_METRES)}
    order by _created_at, _id limit 1`)
  return shared ? geoPoint(shared) : blurred(geoPoint(place), LISTING_BLUR_METRES)
}

async function placeFields(call: Call, { item_geo_lat: lat, item_geo_lng: lng, item_address }: ListingPlace) {
  const geo = geoPoint({ lat, lng })
  const address: Address = await call.outside('address', async (services) =>
    addressOf(await geocoderFor(services, call), { lat, lng }, call),
  )
  const { name, formattedAddress: _, ...parts } = address
  return {
    geo,
    display_geo: await shownPointFor(call, { lat, lng }),
    location: item_address || name,
    grg_addr_components: parts,
  }
}

type Media = Awaited<ReturnType<typeof mediaOf>>

/** Returns the new pictures' records, and those that they replace. */
async function writeMediaAndKeywords(call: Call, listing: RecordOf<'product'>, media: Media) {
  const product = reference('product', listing._id)
  const before = await call.records.deleteWhere('productImage', { product })
  const images = await call.records.insertMany(
    'productImage',
    media.map((medium, order) => ({ fields: { product, order, ...medium } })),
  )
  await writeKeywords(call, [listing])
  return { before, images }
}

const hasPlace = <Input extends Partial<ListingPlace>>(input: Input): input is Input & ListingPlace =>
  input.item_geo_lat !== undefined && input.item_geo_lng !== undefined

const wordsOf = ({ name, description, category, specific_data }: RecordOf<'product'>) => [
  name,
  description,
  category.id,
  specific_data ?? null,
]

async function saveEdit(call: Call, { item_id, ...input }: Content & { item_id: string }) {
  const stored = await requireOwnListing(call, item_id)
  if (stored.is_shutdown) throw namedRefusal('product_disabled')
  if (isSold(stored)) throw namedRefusal('product_sold')
  await demandNotBeingPaid(call, isOf({ product_id: item_id }))
  const place = hasPlace(input) && (await placeFields(call, input))
  const { fields, media } = await contentOf(call, input)
  // Whoever has paid knows the item by its title.
  if (fields.name !== stored.name && (await isAnyUnsent(call, sql`product = ${item_id}`)))
    throw tellThePerson(
      'The title can be changed once everything that is paid by PayPal is handed over or sent.',
    )
  // Offers and payments name amounts in the currency that the listing was posted in.
  const kept = { currency: stored.currency, edited_at: new Date() }
  const product = await call.records.update(stored, { ...fields, ...place, ...kept })
  const { before, images } = await writeMediaAndKeywords(call, product, media)
  const isSame = (one: RecordOf<'productImage'>, other: RecordOf<'productImage'>) =>
    one.image.name === other.image.name && one.video?.name === other.video?.name
  const added = images.filter((now) => !before.some((old) => isSame(old, now)))
  // The first picture says most, and others may speak of it.
  const keepsPictures = before.every((old) =>
    images.some((now) => now.order === old.order && isSame(old, now)),
  )
  await tellChatsOfEdit(call, stored, product, added, !keepsPictures)
  await endOutdatedOffers(call, product)
  // Buyers ask for more pictures, and must not lose their offers by it.
  if (!keepsPictures || !isDeepStrictEqual(wordsOf(stored), wordsOf(product)))
    await endPayPalOffers(call, product)
  return { product, product_images: images }
}

/** The form holds the stock as it was when it was filled. What has been sold since is taken off. */
export async function editListing(call: Call, { stock_as_of, ...input }: ListingEdit) {
  const { inventory_state, inventory: typed } = input
  const units = inventory_state && { disabled: 1, quantity: typed, ever_green: undefined }[inventory_state]
  if (stock_as_of === undefined || units === undefined) return saveEdit(call, input)
  const deals = await call.records.find('topic', { product: reference('product', input.item_id), sold: true })
  const since = deals.filter(({ sold_at }) => Number(sold_at) > stock_as_of)
  const sold = since.reduce((sum, deal) => sum + Number(deal.took_from_stock ?? 0), 0)
  const inventory = Math.max(0, units - sold)
  const reply = await saveEdit(call, { ...input, inventory })
  return inventory ? reply : { ...reply, product: await sellOut(call, reply.product, since) }
}

export async function postListing(
  call: Call,
  { draft_id, ...input }: ListingInput & ListingPlace & { draft_id?: string },
) {
  const { records, caller } = call
  const priv_user = await records.require('priv_user', caller.id)
  if (priv_user.should_blocked_for_not_email_verified) throw notAllowed()
  if (draft_id) {
    // The listing exists if the answer to an earlier "Done" was lost. The person may have changed something since.
    if (await storedUnder(call, 'product', draft_id))
      return {
        ...(await editListing(call, { ...input, item_id: draft_id, stock_as_of: 0 })),
        priv_user,
      }
  }

  await spendOwnAllowance(call, 'listings', caller.id)
  const place = await placeFields(call, input)
  const { fields, media } = await contentOf(call, input)
  const owner = reference('tolvane_user', caller.id)
  const product = await records.insert(
    'product',
    { ...NEW_LISTING, ...fields, ...place, owner, seller: owner },
    { id: draft_id },
  )
  const { images } = await writeMediaAndKeywords(call, product, media)
  await recountPeople(call, [caller.id])
  call.afterCommit((services) => services.transaction((context) => announceListing(context, product)))
  return { product, product_images: images, priv_user }
}
