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

/** The country that stands for each dialling code that several share. */
const CHOSEN_FOR_SHARED_CODES = ['SX', 'JE', 'BV', 'CC', 'EH', 'RE', 'AX', 'FK', 'MF', 'CW', 'AQ', 'TF']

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

/** One country with this dialling code: good for reading phone numbers, not for naming the place. */
export function mccToIsoLossy(code: string | number): string | undefined {
  const holders = getCountryList()
    .filter(({ countryCode }) => countryCode === String(code))
    .map(({ isoCode }) => isoCode)
  return holders.find((isoCode) => CHOSEN_FOR_SHARED_CODES.includes(isoCode)) ?? holders[0]
}
