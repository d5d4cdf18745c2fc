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

const QUOTATION_MARK = /(?!['‘’])\p{Quotation_Mark}|[″‴‶‷˝ˮʺ״¨〃❛❜❝❞]/gu
const APOSTROPHE =
  "['‘’´`′‵՚׳ꞌ\\u02b0-\\u02ff\\u07f4\\u07f5\\u1fbd-\\u1fc1\\u1fcd-\\u1fcf\\u1fdd-\\u1fdf\\u1fed-\\u1fef\\u1ffd\\u1ffe]"
/** Two of them look like one quotation mark, also with something unseen between them. */
const APOSTROPHES = new RegExp(`${APOSTROPHE}(?:[^\\p{L}\\p{N}\\p{P}\\p{S}\\s]*${APOSTROPHE})+`, 'gu')

/** What stands between quotation marks must not end them itself. */
export const unquoted = (words: string) => words.replace(QUOTATION_MARK, '').replace(APOSTROPHES, '')

/** A push carries a few thousand bytes at most. */
const LONGEST_EXCERPT = 200
const LONGEST_TITLE = 60

/** What somebody has written, on one line: with more they could make it look like words of ours. */
export function excerpt(content = '', longest = LONGEST_EXCERPT) {
  const words = plainLine(content)
  return words.length > longest ? `${words.slice(0, longest)}…` : words
}

export const titleOf = ({ name }: { name: string }) =>
  fullNameNotReserved(name) ? quotable(excerpt(unquoted(name), LONGEST_TITLE), 'something') : 'something'
