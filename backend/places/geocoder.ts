import { z } from 'zod'
import type { Address } from '../../contract/listings/places'
import type { LatLng } from '../../contract/values'
import { spendIfLeft } from '../api/allowances'
import type { Services } from '../context'
import { BadAnswer, logFailure } from '../log'
import type { Settings } from '../settings'
import { type Asker, waitingLine } from '../waitingLines'
import {
  addressInGazetteer,
  type FoundPlace,
  MOST_PLACES,
  type PlaceSearch,
  searchGazetteer,
} from './gazetteer'
import { pointFrom } from './geometry'

type Source = Pick<Settings, 'geocoderUrl'>

/**
 * False once a network has used up its share of the paid services. This server then answers from what it knows. What is
 * paid stays paid, even if the call that needs it is refused.
 */
export const mayPay = ({ database: { query }, settings }: Services, network: string, size = 1) =>
  spendIfLeft({ query, settings }, 'paidPlacesOfNetwork', network, size)

export const geocoderFor = async (services: Services, { network }: { network: string }): Promise<Source> =>
  services.settings.geocoderUrl && (await mayPay(services, network)) ? services.settings : {}

/** How long an answer may take, including the wait in the line. */
const PATIENCE_MS = 3000

const inLine = waitingLine(8)

const addressAnswer = z.object({
  display_name: z.string().optional(),
  address: z.record(z.string(), z.string()).optional(),
})

const searchAnswer = z.array(
  z.object({
    lat: z.coerce.number(),
    lon: z.coerce.number(),
    name: z.string().optional(),
    display_name: z.string(),
  }),
)

/** Asks the outside geocoder. Nothing comes back when there is none or it fails; the gazetteer then answers. */
async function ask<Answer>(
  { geocoderUrl }: Source,
  asker: Asker,
  path: string,
  parameters: Record<string, string | number | undefined>,
  shape: z.ZodType<Answer>,
): Promise<Answer | undefined> {
  if (!geocoderUrl) return undefined
  // The configured address keeps its query, where a service may want its key.
  const url = new URL(geocoderUrl)
  url.pathname = url.pathname.replace(/\/?$/, `/${path}`)
  for (const [name, value] of Object.entries({ ...parameters, format: 'json' })) {
    if (value !== undefined) url.searchParams.set(name, String(value))
  }
  const signal = AbortSignal.timeout(PATIENCE_MS)
  try {
    const headers = { 'User-Agent': 'Tolvane', 'Accept-Language': 'en' }
    return await inLine(asker, async () => {
      const response = await fetch(url, { headers, signal })
      if (!response.ok) throw new BadAnswer('GEOCODER_URL', response.status)
      return shape.parse(await response.json())
    })
  } catch (error) {
    logFailure('The geocoder', error)
    return undefined
  }
}

export async function addressOf(source: Source, point: LatLng, asker: Asker = {}): Promise<Address> {
  const answer = await ask(source, asker, 'reverse', { lat: point.lat, lon: point.lng }, addressAnswer)
  if (!answer?.address) return addressInGazetteer(point)
  const { road, postcode, neighbourhood, suburb, country_code, ...parts } = answer.address
  const city = parts.city ?? parts.town ?? parts.village
  return {
    name: suburb ?? neighbourhood ?? city ?? parts.county ?? parts.country ?? '',
    formattedAddress: answer.display_name ?? '',
    countryCode: country_code?.toUpperCase(),
    route: road,
    postalCode: postcode,
    neighborhood: neighbourhood,
    sublocality: suburb,
    locality: city,
    city,
  }
}

export async function searchPlaces(
  source: Source,
  search: PlaceSearch,
  asker: Asker = {},
): Promise<FoundPlace[]> {
  const { query, center, radius, country } = search
  if (!query.trim()) return []
  const corners =
    center && radius ? [225, 45].map((bearing) => pointFrom(center, radius * Math.SQRT2, bearing)) : undefined
  const viewbox = corners?.map(({ lat, lng }) => `${lng},${lat}`).join()
  const found = await ask(
    source,
    asker,
    'search',
    { q: query, countrycodes: country, viewbox, limit: MOST_PLACES },
    searchAnswer,
  )
  if (!found?.length) return searchGazetteer(search)
  return found.map(({ lat, lon, name, display_name }) => ({
    lat,
    lng: lon,
    name: name || display_name.replace(/,.*/, ''),
    fullText: display_name,
  }))
}
