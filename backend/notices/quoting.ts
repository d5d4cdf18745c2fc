import { holdsAddress, plainLine } from '../../contract/people/nameRules'

// Our pushes, mails and SMS name strangers and their listings as the strangers do. So that nobody can advertise that
// way, names with an address or a phone number in them are replaced.

const TELEPHONE_NUMBER = /(\d\W?){7}/

/** The words on one line, or `otherwise` for those with an address or a telephone number in them. */
export function quotable(words: string | undefined, otherwise: string) {
  const plain = plainLine(words ?? '')
  return !plain || holdsAddress(plain) || TELEPHONE_NUMBER.test(plain) ? otherwise : plain
}

/** With a price in it, a name could look like news of a payment. */
export const nameOf = (person: { display_full_name: string } | null | undefined) =>
  /\p{Sc}/u.test(person?.display_full_name ?? '') ? 'Someone' : quotable(person?.display_full_name, 'Someone')

export const titleOf = (listing: { name: string }) => quotable(listing.name, 'something')
