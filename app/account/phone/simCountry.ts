import { TolvaneApplication } from '../../../device/phone/application'
import { isoToMcc } from '../../i18n/countryTable'

export const DEFAULT_COUNTRY = { countryCodeText: 'GB', countryCode: '44' }

/** The two letters and the calling code of the country that the phone's number most likely belongs to. */
export async function getSimCountry(): Promise<typeof DEFAULT_COUNTRY> {
  const countryCodeText = (await TolvaneApplication.getCountryCodeInfo()).simCountryIso.toUpperCase()
  const countryCode = isoToMcc(countryCodeText)
  return countryCode ? { countryCodeText, countryCode } : DEFAULT_COUNTRY
}
