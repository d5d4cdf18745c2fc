export const ANONYMOUS_USER_NAME = 'Anonymous User'
export const SUPPORT_USER_NAME = 'Tolvane Support'

/** Signs of other alphabets that pass for a letter, with that letter at their head. */
const LOOK_ALIKES = [
  'aаαᴀ@4',
  'cсϲᴄ',
  'eеεᴇ3',
  'iіιɪ1lӏʟ|!',
  'nпոɴ',
  'oоοօᴏ0',
  'pрρᴘ',
  'rгʀ',
  'sѕꜱ5$',
  'tтτᴛ7',
  'uυսᴜ',
  'vѵνᴠ',
  'yуүγʏ',
]

const LETTER_OF = new Map(
  LOOK_ALIKES.flatMap(([letter = '', ...others]) => others.map((other) => [other, letter] as const)),
)

/** A name as it reads at a glance: without case, accents, blanks and punctuation, in the letters that it shows. */
const asRead = (name: string) =>
  [...name.normalize('NFKD').toLowerCase()]
    .map((sign) => LETTER_OF.get(sign) ?? sign)
    .join('')
    .replace(/[^\p{L}\p{N}]/gu, '')

const OFFICE = ['support', 'security']
const OFFICE_EXTRAS = ['the', 'official', 'customer', 'account', 'service', 'team', 'and']
const anyOf = (words: readonly string[]) => words.map(asRead).join('|')

/** The site's own name in any company, or an office alone. */
const RESERVED = new RegExp(
  `${asRead('Tolvane')}|^${asRead(ANONYMOUS_USER_NAME)}$|^(${anyOf(OFFICE_EXTRAS)})*(${anyOf(OFFICE)})(${anyOf([...OFFICE, ...OFFICE_EXTRAS])})*$`,
)

export const fullNameNotReserved = (name: string | null | undefined): boolean =>
  !!name && !RESERVED.test(asRead(name))

/** Whether a person may carry this name. Its length is the form's concern. */
export const validateFullName = (value: unknown): boolean =>
  typeof value === 'string' && value.trim() !== '' && fullNameNotReserved(value)

/** What others see of a name: "ada lovelace" becomes "Ada L.". */
export function formatDisplayFullName(name: string): string {
  const trimmed = name.trim()
  const blank = trimmed.indexOf(' ')
  if (blank < 0) return trimmed
  // Taken apart by code points, so that a letter outside the basic plane is not cut in half.
  const [first = '', ...rest] = trimmed.slice(0, blank)
  const [initial = ''] = trimmed.slice(blank + 1)
  return `${first.toUpperCase()}${rest.join('').toLowerCase()} ${initial.toUpperCase()}.`
}
