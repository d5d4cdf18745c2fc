import { facility } from '../core/facility'
import { type NumberFacts, numberReaderFor } from './phoneNumber'
import { addressBook, type StoredContact } from './system/addressBook'

export interface Contact extends StoredContact {
  phoneNumbers: (StoredContact['phoneNumbers'][number] & NumberFacts)[]
}

async function readContacts(countryIso?: string | null): Promise<Contact[]> {
  const [stored, factsOf] = await Promise.all([addressBook.read(), numberReaderFor(countryIso)])
  const { compare } = new Intl.Collator()
  return stored
    .map((contact) => ({
      ...contact,
      phoneNumbers: contact.phoneNumbers.map((entry) => ({ ...entry, ...factsOf(entry.number) })),
    }))
    .sort((a, b) => compare(a.displayName, b.displayName))
}

export const ContactModule = facility('ContactModule', {
  /** Calls back once, with the contacts by name. A number without a calling code counts as one of `countryIso`. */
  getAll(countryIso: string | null | undefined, callback: (contacts: Contact[], error?: unknown) => void) {
    readContacts(countryIso).then(callback, (error) => callback([], error))
  },
  /** In a browser, lets the person hand over more contacts. Returns whether they did. */
  importContacts: () => addressBook.add().catch(() => false),
})
