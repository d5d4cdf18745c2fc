import { type Country, getCountryList } from '../i18n/countries'
import type { IndexedSection } from '../ui/SectionIndexList'

/** A country that can be chosen. */
export type DialledCountry = Country & { name: string; countryCode: string }

const isDialled = (country: Country): country is DialledCountry => !!country.name && !!country.countryCode

/** The countries with this calling code, these two letters or this text in their name, by first letter. */
export function searchCountries(text: string): IndexedSection<DialledCountry>[] {
  const wanted = text.trim().toUpperCase()
  const matches = ({ countryCode, isoCode, name }: DialledCountry) =>
    [countryCode, `+${countryCode}`, isoCode].includes(wanted) || name.toUpperCase().includes(wanted)

  const sections = new Map<string, DialledCountry[]>()
  for (const country of getCountryList().filter(isDialled).filter(matches)) {
    const letter = country.name.charAt(0).toUpperCase()
    sections.set(letter, [...(sections.get(letter) ?? []), country])
  }
  return [...sections].map(([title, data]) => ({ title, data }))
}
