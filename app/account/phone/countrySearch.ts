import { type Country, getCountryList } from '../../i18n/countries'
import type { IndexedSection } from '../../ui/scrolling/SectionIndexList'

/** A country that can be chosen. */
export type DialledCountry = Country & { name: string; countryCode: string }

const isDialled = (country: Country): country is DialledCountry => !!country.name && !!country.countryCode

/** A pattern that finds the text as it was typed. Without a text it matches everything. */
export const regExpFromUserInputString = (text?: string | null, flags?: string) =>
  new RegExp((text ?? '').replace(/[/\\^$*+?.()|[\]{}]/g, '\\$&'), flags)

/** The countries with this calling code, these two letters or this text in their name, by first letter. */
export function searchCountries(text: string): IndexedSection<DialledCountry>[] {
  const wanted = text.trim().toUpperCase()
  const inName = regExpFromUserInputString(text.trim(), 'i')
  const matches = ({ countryCode, isoCode, name }: DialledCountry) =>
    [countryCode, `+${countryCode}`, isoCode].includes(wanted) || inName.test(name)

  const sections = new Map<string, DialledCountry[]>()
  for (const country of getCountryList().filter(isDialled).filter(matches)) {
    const letter = country.name.charAt(0).toUpperCase()
    sections.set(letter, [...(sections.get(letter) ?? []), country])
  }
  return [...sections].map(([title, data]) => ({ title, data }))
}
