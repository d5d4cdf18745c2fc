import { holdsPrice, plainLine } from '../plainWords'

export const ANONYMOUS_USER_NAME = 'Anonymous User'
export const SUPPORT_USER_NAME = 'Tolvane Support'

/** Signs that pass for a letter, some of them as capitals. That letter stands first in each row. */
const LOOK_ALIKES = [
  // Nu and eta look like one letter as capitals and like another one when small.
  '*νη',
  'aаαɑλѧᴀ@4',
  'cсϲᴄ',
  'eеεᴇ3',
  'iıіιɩɪ1lӏʟ|!',
  'mмμ',
  'nпոɴ',
  'oоοօᴏ0ø',
  'pрρƥᴘ',
  'rгʀ',
  'sѕꜱ5$',
  'tтτᴛ7',
  'uսᴜ',
  'vѵᴠ',
  'yуүұყγυʏ',
]

/** Alphabets of which whole words look like ours. */
const LOOK_ALIKE_ALPHABET =
  /[\p{Script=Lisu}\p{Script=Cherokee}\p{Script=Coptic}\p{Script=Canadian_Aboriginal}]/u

/** Words in which no alphabet that looks like ours stands beside another one. */
const OF_ONE_ALPHABET =
  /^(\p{Script=Greek}+|\p{Script=Cyrillic}+|\p{Script=Armenian}+|\p{Script=Georgian}+|[^\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Armenian}\p{Script=Georgian}]*)$/u

const ODD = /(?![a-z0-9])[\p{L}\p{N}\p{S}]/gu

/** Three or more pictures or signs of East Asia in a row are no part of the word beside them. */
const ROW_OF_SIGNS =
  /(?:[\p{Extended_Pictographic}\p{Script=Han}\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}][\p{M}\u200d]*){3,}/gu

/** White letters in black circles and squares. */
const IN_BUBBLES = /[\u{1f150}-\u{1f169}\u{1f170}-\u{1f189}]/gu
const outOfBubble = (sign: string) => String.fromCharCode(97 + (((sign.codePointAt(0) ?? 0) - 0x1f150) % 32))

const LETTER_OF = new Map(
  LOOK_ALIKES.flatMap(([letter = '', ...others]) => others.map((other) => [other, letter] as const)),
)

const SHORT_WORD_DOT = /(?<![\p{L}\p{N}])(\p{L}{1,2})\.(?=\p{L}{2})/gu

/**
 * A name of a person, a shop or a group. What looks like the mark of support is left out, and "St.John" gets its
 * blank, so that it is no address.
 */
export const plainName = (name: string) =>
  plainLine(name.replace(/[✓✔✅☑🗸]\ufe0f?/gu, '').replace(SHORT_WORD_DOT, '$1. '))

/**
 * A name as it looks at a glance: in lower case, without accents and punctuation, each look-alike replaced by the
 * letter that it imitates. Any other odd letter or symbol becomes "*", which passes for every letter, unless the whole
 * word is of one alphabet.
 */
const asRead = (name: string) =>
  plainLine(
    name.normalize('NFKD').replace(IN_BUBBLES, outOfBubble).replace(ROW_OF_SIGNS, ' ').toLowerCase(),
  ).replace(/\S+/g, (word) => {
    const letters = word
      .replace(/./gu, (sign) => LETTER_OF.get(sign) ?? sign)
      .replace(/[^\p{L}\p{N}\p{S}*]|\p{Sk}|\p{Lm}/gu, '')
    return OF_ONE_ALPHABET.test(word.replace(/\P{L}/gu, '')) ? letters : letters.replace(ODD, '*')
  })

const joined = (name: string) => asRead(name).replaceAll(' ', '')

/**
 * Names that people here trust with their money, and the word for what they wait for. They are refused as a part of a
 * longer word ("PayPalHelp") and spaced out ("P a y P a l"), but not where two words only happen to meet in one ("Anatol
 * Vanek"). The group holds what was found, at every place.
 */
const OF_SITE = new RegExp(
  `(?=(${['Tolvane', 'PayPal', 'payment']
    .map((name) => [...asRead(name)].map((letter) => `[${letter}*]`))
    .map((letters) => `${letters.join('')}|(?<![^ ])${letters.join(' *')}(?![^ ])`)
    .join('|')}))`,
  'g',
)

/** With fewer than three letters of it nobody would read it so. */
const namesSite = (words: string) =>
  [...asRead(words).matchAll(OF_SITE)].some(([, found = '']) => found.replace(/[* ]/g, '').length >= 3)

const OFFICE = ['support', 'security', 'service']
const OFFICE_EXTRAS = ['the', 'official', 'customer', 'account', 'team', 'and']
const anyOf = (words: readonly string[]) => words.map(joined).join('|')

/** Names that say nothing but an office, such as "Customer Support Team". */
const RESERVED = new RegExp(
  `^${joined(ANONYMOUS_USER_NAME)}$|^(${anyOf(OFFICE_EXTRAS)})*(${anyOf(OFFICE)})(${anyOf([...OFFICE, ...OFFICE_EXTRAS])})*$`,
)

/** A surname that would be refused for what it resembles. What stands beside it must be free. */
const SURNAME = /\bto[il]vanen\b/gi

export function fullNameNotReserved(name: string | null | undefined): boolean {
  const others = name?.replace(SURNAME, '') ?? ''
  // Others read "Tolvan Ed" as "Tolvan E."
  const read = [others, formatDisplayFullName(others)]
  return (
    !!name &&
    !holdsPrice(name) &&
    !LOOK_ALIKE_ALPHABET.test(name) &&
    !read.some((words) => namesSite(words) || RESERVED.test(joined(words)))
  )
}

/** What the app and the back end say to somebody who chose a name that is refused. */
export const NAME_REFUSED =
  'Please choose another name, without a price and without words such as “payment” or “support”.'

/** Whether a person may carry this name, which "Payment" may end as a surname. Its length is the form's concern. */
export const validateFullName = (value: unknown): boolean =>
  typeof value === 'string' &&
  formatDisplayFullName(value) !== '' &&
  fullNameNotReserved(value.replace(/(?<=\p{L} )payment$/iu, ''))

/** Names stand in the sentences of the chat, so a whole sentence must not fit into one. */
export const LONGEST_SHOWN_NAME = 30

/**
 * A word of a name. Numbers and signs end it, or it could be a sentence or an address. So do the letters that look like
 * signs, but for those of Hawaii, Ukraine and Japan.
 */
const WORD_OF_NAME = /(?<![\p{L}\p{M}\p{N}])\p{L}(?:(?![^ʻʼー\P{Lm}])[\p{L}\p{M}'’\u200c\u200d])*/gu

/** Older phones cannot draw Georgian capitals, with which no name begins. */
const capital = (letter: string) => (/\p{Script=Georgian}/u.test(letter) ? letter : letter.toUpperCase())

/** What others see of a name: "ada lovelace" becomes "Ada L.", and so does an address, which falls apart into words. */
export function formatDisplayFullName(name: string): string {
  // Of a double name only the first half: the rest could be a sentence too.
  const plain = plainLine(name).replace(/(?<=\p{L})-\S*/gu, '')
  const [word = '', next] = plain.match(WORD_OF_NAME) ?? plain.match(/\p{L}+/u) ?? []
  // Taken apart by code points, so that a letter outside the basic plane is not cut in half.
  const [first = '', ...rest] = [...word].slice(0, LONGEST_SHOWN_NAME)
  if (!next) return first + rest.join('')
  const [initial = ''] = next
  return `${capital(first)}${rest.join('').toLowerCase()} ${capital(initial)}.`
}
