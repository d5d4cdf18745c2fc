import { fullNameNotReserved } from '../../contract/people/nameRules'
import { holdsAddress, holdsPrice, plainLine } from '../../contract/plainWords'

// Our pushes, mails and SMS name strangers and their listings as the strangers do. So that nobody can advertise that
// way, names with an address or a phone number in them are replaced.

const TELEPHONE_NUMBER = /(\d\W?){8}/

/** The words on one line, or `otherwise` for those with an address, a telephone number or a price in them. */
export function quotable(words: string | undefined, otherwise: string) {
  const plain = plainLine(words ?? '')
  const isMisleading = holdsAddress(plain) || TELEPHONE_NUMBER.test(plain) || holdsPrice(plain)
  return !plain || isMisleading ? otherwise : plain
}

export const nameOf = (person: { display_full_name: string } | null | undefined) =>
  quotable(person?.display_full_name, 'Someone')

const QUOTATION_MARK = /(?!['‘’])\p{Quotation_Mark}|[″‶˝ˮʺ״❝❞]/gu
/** Two of them look like one quotation mark, also with something unseen between them. */
const APOSTROPHES = /['‘’ʼʹ′´`՚ꞌ](?:[\u200c\u200d]*['‘’ʼʹ′´`՚ꞌ])+/g

/** What stands between quotation marks must not end them itself. */
export const unquoted = (words: string) => words.replace(QUOTATION_MARK, '').replace(APOSTROPHES, '')

export const titleOf = ({ name }: { name: string }) =>
  fullNameNotReserved(name) ? quotable(unquoted(name), 'something') : 'something'

/** A push carries a few thousand bytes at most. */
const LONGEST_EXCERPT = 200

/** What somebody has written, on one line: with more they could make it look like words of ours. */
export function excerpt(content = '') {
  const words = plainLine(content)
  return words.length > LONGEST_EXCERPT ? `${words.slice(0, LONGEST_EXCERPT)}…` : words
}
