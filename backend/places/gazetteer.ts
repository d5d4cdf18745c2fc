import { iso1A2Code } from '@rapideditor/country-coder'
import type { Address, Place } from '../../contract/listings/places'
import type { LatLng } from '../../contract/values'
import { metresBetween } from './geometry'
import { LONDON_DISTRICTS, TOWNS } from './knownPlaces'

export interface PlaceSearch {
  query: string
  center?: LatLng
  /** Metres around the centre whose places come first. */
  radius?: number
  /** An ISO code. */
  country?: string
}

export type FoundPlace = Place & { fullText: string }

interface Entry extends LatLng {
  name: string
  countryCode: string
  postalCode?: string
  /** Set on a district. */
  city?: string
}

const DISTRICT_REACH_METRES = 4000
const TOWN_REACH_METRES = 15_000
const NEAR_A_TOWN_METRES = 80_000
export const MOST_PLACES = 8

const entriesOf = (rows: string, shared: Pick<Entry, 'countryCode' | 'city'>): Entry[] =>
  rows
    .trim()
    .split(/\s*[;\n]\s*/)
    .map((row) => {
      const [name = '', lat, lng, postalCode] = row.split(', ')
      return { name, lat: Number(lat), lng: Number(lng), postalCode, ...shared }
    })

const towns = Object.entries(TOWNS).flatMap(([countryCode, rows]) => entriesOf(rows, { countryCode }))
const districts = entriesOf(LONDON_DISTRICTS, { countryCode: 'GB', city: 'London' })

const countryNames = new Intl.DisplayNames('en-GB', { type: 'region', style: 'short' })
const longCountryNames = new Intl.DisplayNames('en-GB', { type: 'region' })

const fullTextOf = ({ name, city, postalCode, countryCode }: Entry) =>
  [name, city && [city, postalCode].join(' '), countryNames.of(countryCode)]
    .filter((part, index, parts) => part && parts.indexOf(part) === index)
    .join(', ')

const nearest = (entries: Entry[], point: LatLng, reach: number) =>
  entries
    .filter((entry) => metresBetween(entry, point) <= reach)
    .sort((a, b) => metresBetween(a, point) - metresBetween(b, point))[0]

/** As exact as the gazetteer honestly can be: district, town, a town nearby, the country, or nothing at sea. */
export function addressInGazetteer(point: LatLng): Address {
  const country = iso1A2Code([point.lng, point.lat], { level: 'territory' })
  if (!country) return { name: '', formattedAddress: '' }
  const inCountry = towns.filter(({ countryCode }) => countryCode === country)

  const district = nearest(districts, point, DISTRICT_REACH_METRES)
  if (district) {
    const { name, city, postalCode } = district
    const parts = { neighborhood: name, sublocality: name, locality: city, city, postalCode }
    return { countryCode: country, name, formattedAddress: fullTextOf(district), ...parts }
  }
  const town = nearest(inCountry, point, TOWN_REACH_METRES)
  if (town) {
    const { name } = town
    return { countryCode: country, name, formattedAddress: fullTextOf(town), locality: name, city: name }
  }
  const nearby = nearest(inCountry, point, NEAR_A_TOWN_METRES)
  const name = nearby ? `Near ${nearby.name}` : (longCountryNames.of(country) ?? country)
  return { countryCode: country, name, formattedAddress: nearby ? `Near ${fullTextOf(nearby)}` : name }
}

const wordsOf = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu) ?? []

/** The second half of a British postcode, which is finer than the gazetteer. */
const INWARD_CODE = /(?<=[a-z]\d[a-z\d]?)\s*\d[a-z]{2}\b|(?<=[a-z]\d[a-z\d]?)\s+\d[a-z]?$/i

/** How well the words fit an entry, 0 being best; undefined when they do not. */
function fit(entry: Entry, words: string[]): number | undefined {
  const typed = words.join(' ')
  const name = wordsOf(entry.name).join(' ')
  if (typed === name || typed === entry.postalCode?.toLowerCase()) return 0
  if (name.startsWith(typed)) return 1
  const known = wordsOf(
    `${fullTextOf(entry)} ${entry.postalCode ?? ''} ${longCountryNames.of(entry.countryCode)}`,
  )
  return words.every((word) => known.some((other) => other.startsWith(word))) ? 2 : undefined
}

export function searchGazetteer({ query, center, radius = 0, country }: PlaceSearch): FoundPlace[] {
  const words = wordsOf(query.replace(INWARD_CODE, ''))
  if (words.length === 0) return []
  const remoteness = (entry: Entry) => (center ? Math.max(radius, metresBetween(entry, center)) : 0)
  return [...towns, ...districts]
    .filter(({ countryCode }) => !country || countryCode === country.toUpperCase())
    .flatMap((entry) => {
      const rank = fit(entry, words)
      return rank === undefined ? [] : [{ entry, rank }]
    })
    .sort((a, b) => a.rank - b.rank || remoteness(a.entry) - remoteness(b.entry))
    .slice(0, MOST_PLACES)
    .map(({ entry }) => ({ lat: entry.lat, lng: entry.lng, name: entry.name, fullText: fullTextOf(entry) }))
}
