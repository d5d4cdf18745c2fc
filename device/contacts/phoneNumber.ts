import { facility } from '../core/facility'

/** The numbering plans of the world are large, so they are fetched when a number is first read. */
const loadLibrary = () => import('libphonenumber-js/max')

export interface NumberFacts {
  /** Absent for a text that is no whole number. */
  e164?: string
  is_mobile: boolean
}

/**
 * Returns a function that reads phone numbers as people write them in the country. Without a country it reads only
 * those with a "+".
 */
export async function numberReaderFor(countryIso?: string | null): Promise<(text: string) => NumberFacts> {
  const { isSupportedCountry, parsePhoneNumberFromString } = await loadLibrary()
  const country = countryIso?.toUpperCase() ?? ''
  return (text) => {
    const number = parsePhoneNumberFromString(text, isSupportedCountry(country) ? country : undefined)
    if (!number?.isPossible()) return { is_mobile: false }
    // The library knows no type for new ranges, which are mostly mobile ones. In some countries, such as the United
    // States, a number does not show whether it is mobile: it may well take an SMS.
    const type = number.getType() ?? 'MOBILE'
    return { e164: number.number, is_mobile: type === 'MOBILE' || type === 'FIXED_LINE_OR_MOBILE' }
  }
}

export const PhoneNumberModule = facility('PhoneNumberModule', {
  /** The display form of "+<digits>"; the text itself when it is no number. */
  async formatAsInternational(text: string) {
    const library = await loadLibrary().catch(() => undefined)
    return library?.parsePhoneNumberFromString(text)?.formatInternational() ?? text
  },
})
