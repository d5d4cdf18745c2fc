import type { Contact } from '../../../device/contacts/contacts'
import { regExpFromUserInputString } from '../../account/phone/countrySearch'
import type { IndexedSection } from '../../ui/scrolling/SectionIndexList'

/** One number of a contact. */
export interface ContactRow {
  recordID: string
  displayName: string
  phoneType: Contact['phoneNumbers'][number]['type']
  phoneNumber: string
  /**
   * The number with its calling code, where the phone could find that out. The back end cannot add one for somebody who
   * signed up by e-mail.
   */
  dialled: string
}

export const rowsOf = ({ recordID, displayName, phoneNumbers }: Contact): ContactRow[] =>
  phoneNumbers.map(({ number, type, e164 }) => ({
    recordID,
    displayName,
    phoneType: type,
    phoneNumber: number,
    dialled: e164 || number,
  }))

const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ#']

const letterOf = ({ displayName }: ContactRow) => /^[a-z]/i.exec(displayName)?.[0].toUpperCase() ?? '#'

/** The rows that hold the text, from A to Z, and then all whose name begins otherwise. */
export function sectionsOf(rows: readonly ContactRow[], searchText: string): IndexedSection<ContactRow>[] {
  const pattern = regExpFromUserInputString(searchText, 'i')
  const { compare } = new Intl.Collator('en')
  const found = rows
    .filter(({ displayName, phoneNumber }) => pattern.test(displayName) || pattern.test(phoneNumber))
    .sort((a, b) => compare(a.displayName, b.displayName))
  return LETTERS.map((title) => ({ title, data: found.filter((row) => letterOf(row) === title) })).filter(
    ({ data }) => data.length > 0,
  )
}
