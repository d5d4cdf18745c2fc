import { type Asset, geoPoint, type LatLng } from '../../contract/values'
import { recordAsset } from '../assets/assets'
import type { Context } from '../context'
import { addressInGazetteer } from '../places/gazetteer'
import { pointFrom } from '../places/geometry'
import type { Settings } from '../settings'
import { savePost } from '../social/mutualAid'
import { fixedId } from './fixedId'
import { idOfPerson } from './insertDeals'
import { drawOffer, type Offer } from './pictures/drawOffer'
import { storePicture } from './pictures/storePicture'

type ExampleOffer = Offer & { metres: number; bearing: number }

// biome-ignore format: one row a line
const exampleOffers: ExampleOffer[] = [
  { name: 'Rosie', street: 'Weavers Row', helps: ['shopping', 'mail', 'chat', 'supplies'], metres: 350, bearing: 40 },
  { name: 'Arthur', street: 'Lockside Walk', helps: ['mail', 'chat'], metres: 700, bearing: 160 },
  { name: 'Priya', street: 'Orchard Yard', helps: ['shopping', 'supplies'], metres: 1100, bearing: 280 },
  { name: 'Kwame', street: 'Old Kiln Lane', helps: ['shopping', 'mail', 'supplies'], metres: 1500, bearing: 100 },
  { name: 'Grace', street: 'Larkspur Close', helps: ['chat'], metres: 1900, bearing: 220 },
]

const offerId = ({ name }: ExampleOffer) => fixedId(`offer of ${name}`)

const placeOf = ({ metres, bearing }: ExampleOffer, centre: LatLng) => pointFrom(centre, metres, bearing)

type DrawnOffer = { offer: ExampleOffer } & Record<'post' | 'share', Asset>

export function drawOffers(settings: Settings): Promise<DrawnOffer[]> {
  const draw = async (offer: ExampleOffer, kind: 'post' | 'share') =>
    (await storePicture(settings, `${kind} ${offerId(offer)}`, await drawOffer(offer, kind))).image
  return Promise.all(
    exampleOffers.map(async (offer) => ({
      offer,
      post: await draw(offer, 'post'),
      share: await draw(offer, 'share'),
    })),
  )
}

/** The example people's mutual-aid posts. */
export async function insertOffers(context: Context, drawn: DrawnOffer[], centre: LatLng) {
  for (const { offer, post, share } of drawn) {
    const geo = placeOf(offer, centre)
    const { countryCode, city } = addressInGazetteer(geo)
    const input = {
      geo,
      country_code: countryCode,
      city,
      screenshot: (await recordAsset(context, post)).name,
      screenshot_share: (await recordAsset(context, share)).name,
      help_with_shopping: offer.helps.includes('shopping'),
      help_with_mail: offer.helps.includes('mail'),
      help_with_chat: offer.helps.includes('chat'),
      help_with_supplies: offer.helps.includes('supplies'),
      detailed_location: { street: offer.street, location: offer.street },
    }
    await savePost(context, idOfPerson(offer.name), input, offerId(offer))
  }
}

export async function moveOffersTo({ records }: Context, centre: LatLng) {
  for (const offer of exampleOffers) {
    const post = await records.get('mutual_aid', offerId(offer))
    const place = placeOf(offer, centre)
    const { countryCode: country_code, city } = addressInGazetteer(place)
    if (post) await records.update(post, { geo: geoPoint(place), country_code, city })
  }
}
