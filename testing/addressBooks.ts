import type { AddressBookEntry } from '../contract/people/social'
import type { Person } from './people'

/** Consecutive British mobile numbers from `first` on, digits only. */
export const numbersFrom = (first: string, count: number) =>
  Array.from({ length: count }, (_, index) => String(Number(first) + index))

const entryOf = (number: string): AddressBookEntry => ({
  given_name: 'Alexandra',
  middle_name: '',
  family_name: 'Featherstonehaugh',
  display_name: 'Alexandra Featherstonehaugh',
  raw_phone_number: `0${number.slice(2)}`,
  e164: `+${number}`,
  email: 'alexandra.featherstonehaugh@example.com',
  is_mobile: true,
})

/** Matches these numbers or, without any, the address book that the back end has stored for the person. */
export const matchContacts = (person: Person, numbers?: string[]) =>
  person.call('tolvane:contactmatch_match', {
    system_country_iso: 'GB',
    sim_country_iso: 'GB',
    contacts: numbers?.map(entryOf),
  })
