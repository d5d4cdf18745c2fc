const RIGHT_TO_LEFT = ['ar', 'he', 'fa', 'ps', 'ur']

// The grammar of RFC 5646. `Intl` is no substitute: it rejects valid tags and replaces old subtags.
const LANGUAGE = '(?:[a-z]{2,3}(?:-[a-z]{3}){0,3}|[a-z]{4,8})'
const SCRIPT_AND_REGION = '(?:-[a-z]{4})?(?:-(?:[a-z]{2}|\\d{3}))?'
const VARIANTS = '(?<variants>(?:-(?:[a-z\\d]{5,8}|\\d[a-z\\d]{3}))*)'
const EXTENSIONS = '(?<extensions>(?:-[a-wyz\\d](?:-[a-z\\d]{2,8})+)*)'
const PRIVATE_USE = 'x(?:-[a-z\\d]{1,8})+'
const IRREGULAR =
  'en-gb-oed|i-(?:ami|bnn|default|enochian|hak|klingon|lux|mingo|navajo|pwn|tao|tay|tsu)|sgn-(?:be-fr|be-nl|ch-de)'
const LANGUAGE_TAG = new RegExp(
  `^(?:${LANGUAGE}${SCRIPT_AND_REGION}${VARIANTS}${EXTENSIONS}(?:-${PRIVATE_USE})?|${PRIVATE_USE}|${IRREGULAR})$`,
)

type Locales = string | readonly string[] | null | undefined

const repeats = (subtags: string[] | null) => subtags !== null && new Set(subtags).size < subtags.length

export function isLanguageTag(tag: string): boolean {
  const match = LANGUAGE_TAG.exec(tag.toLowerCase())
  if (!match) return false
  const { variants = '', extensions = '' } = match.groups ?? {}
  return !repeats(variants.match(/\w+/g)) && !repeats(extensions.match(/\b\w\b/g))
}

function withCanonicalCase(subtag: string, index: number): string {
  if (subtag.length === 4) return subtag.charAt(0).toUpperCase() + subtag.slice(1)
  return subtag.length === 2 && index > 0 ? subtag.toUpperCase() : subtag
}

/** Script in title case, region in upper case, extensions sorted, private use last. */
function canonical(tag: string): string {
  const lowerCase = tag.toLowerCase()
  if (lowerCase.startsWith('x-')) return lowerCase
  const [publicPart = '', ...privateUse] = lowerCase.split(/-(?=x-)/)
  const [normalPart = '', ...extensions] = publicPart.split(/-(?=\w-)/)
  return [...normalPart.split('-').map(withCanonicalCase), ...extensions.sort(), ...privateUse].join('-')
}

function canonicalList(locales: Locales): string[] {
  const tags = [locales ?? []].flat().map((tag) => {
    if (typeof tag !== 'string') throw new TypeError('Invalid locales element')
    if (!isLanguageTag(tag)) throw new RangeError(`Invalid language tag: ${tag}`)
    return canonical(tag)
  })
  return [...new Set(tags)]
}

function bestMatch(available: string[], requested: string): string | undefined {
  let candidate = requested.replace(/-u(?:-[a-z\d]{2,8})+/g, '')
  while (!available.includes(candidate)) {
    if (!candidate.includes('-')) return undefined
    candidate = candidate.replace(/(?:-\w)?-\w*$/, '')
  }
  return candidate
}

/** The available languages that serve the requested ones, best first, and the default after them. */
export function prioritizeLocales(
  availableLocales: Locales,
  requestedLocales: Locales,
  defaultLocale?: string | null,
): string[] {
  const available = canonicalList(availableLocales)
  const matches = canonicalList(requestedLocales).flatMap((tag) => bestMatch(available, tag) ?? [])
  const lastResort = defaultLocale && canonical(defaultLocale)
  return lastResort && !matches.includes(lastResort) ? [...matches, lastResort] : matches
}

export const getDirection = (tag: string): 'rtl' | 'ltr' =>
  RIGHT_TO_LEFT.includes(tag.split('-')[0] ?? '') ? 'rtl' : 'ltr'
