import { Fields, getContactsAsync } from 'expo-contacts/legacy'
import type { AddressBook, NumberType } from './addressBook'

const LABELS: NumberType[] = ['home', 'mobile', 'work']

export const addressBook: AddressBook = {
  async read() {
    const { data } = await getContactsAsync({ fields: [Fields.PhoneNumbers, Fields.Emails] })
    return data.map((contact) => ({
      recordID: contact.id,
      displayName: contact.name ?? '',
      givenName: contact.firstName ?? '',
      middleName: contact.middleName ?? '',
      familyName: contact.lastName ?? '',
      emailAddresses: (contact.emails ?? []).flatMap(({ email }) => email || []),
      phoneNumbers: (contact.phoneNumbers ?? []).flatMap(({ number, label }) =>
        number ? { number, type: LABELS.find((type) => type === label) ?? 'others' } : [],
      ),
    }))
  },
  // The whole address book is readable, and nothing of it is kept.
  add: async () => false,
  forget: async () => {},
}
