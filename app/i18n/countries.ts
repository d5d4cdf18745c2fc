// This file brings every flag along, so nothing in the first script may import it.
import type { ImageSourcePropType } from 'react-native'
import { COUNTRY_ROWS, hasFlag } from './countryTable'
import { flags } from './generated/flags'

export interface Country {
  isoCode: string
  name: string | undefined
  /** The international dialling code, without "+". */
  countryCode: string | undefined
  flag: ImageSourcePropType | undefined
}

let countries: readonly Country[] | undefined

/** Sorted by name; the nameless come last. */
export function getCountryList(): readonly Country[] {
  countries ??= COUNTRY_ROWS.map((row) => {
    const [isoCode, name, countryCode] = row
    return { isoCode, name, countryCode, flag: hasFlag(row) ? flags[isoCode] : undefined }
  })
  return countries
}

const countryOf = (isoCode: string) => getCountryList().find((country) => country.isoCode === isoCode)

export const isoToCountryName = (isoCode: string) => countryOf(isoCode)?.name

export const isoToFlag = (isoCode: string) => countryOf(isoCode)?.flag
