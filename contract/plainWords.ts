// What people write, without anything by which it could pass for words of ours.

/** Unicode counts these as letters and symbols, but they show as nothing. */
const BLANK_SIGNS = /[\u115f\u1160\u2800\u3164\uffa0]/g

/**
 * Signs that nobody sees, or that change the direction of the text after them. The joiners stay: some scripts and many
 * emojis need them.
 */
const UNSEEN = /(?!\u200c|\u200d|[\u{e0020}-\u{e007f}])\p{C}/gu

/** The words on one line, without anything invisible, and in the order in which they are written. */
export const plainLine = (words: string) =>
  words.replace(BLANK_SIGNS, ' ').replace(/\s+/g, ' ').replace(UNSEEN, '').trim()

const OTHER_LINE_BREAK = /\r\n?|[\v\f\x85\u2028\u2029]/g
const BLANK = `\\s|${BLANK_SIGNS.source}`
const BLANKS = new RegExp(BLANK, 'gu')
/** From a blank to the next sign that can be seen. */
const GAP = new RegExp(`(?:${BLANK})(?:${BLANK_SIGNS.source}|[^\\p{L}\\p{N}\\p{P}\\p{S}])+`, 'gu')

/**
 * The words with one empty line at most between two others, and without long runs of blanks: what stands far below would
 * seem to be somebody else's.
 */
export const withoutGaps = (words: string) =>
  words.replace(OTHER_LINE_BREAK, '\n').replace(GAP, (gap) => {
    const lines = gap.split('\n').length - 1
    const isLong = lines > 2 || gap.replace(BLANKS, '  ').length - gap.length > 8
    return isLong ? '\n\n'.slice(0, lines) || ' ' : gap
  })

/** A dot that makes a phone take the words around it for an address. A single letter after the dot is an initial. */
const ADDRESS_DOT = /(?<=[\p{L}\p{N}])[.。．｡](?=\p{L}{2})/gu

/** Whether a phone would turn a part of these words into a link. */
export const holdsAddress = (words: string) => words.includes('://') || words.search(ADDRESS_DOT) >= 0

/** With a price in it, a name or a title could look like news of a payment. */
export const holdsPrice = (words: string) => /\p{Sc}/u.test(words)
