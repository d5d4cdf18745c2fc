export type NumberType = 'home' | 'mobile' | 'work' | 'others'

/** A contact as the address book has it. A name that it lacks is the empty text. */
export interface StoredContact {
  recordID: string
  displayName: string
  givenName: string
  middleName: string
  familyName: string
  emailAddresses: string[]
  phoneNumbers: { number: string; type: NumberType }[]
}

export interface AddressBook {
  read(): Promise<StoredContact[]>
  /** Lets the person add contacts where the app sees only chosen ones. False when none were given. */
  add(): Promise<boolean>
  /** Drops what the app has kept of the address book. */
  forget(): Promise<void>
}

export const addressBook: AddressBook
