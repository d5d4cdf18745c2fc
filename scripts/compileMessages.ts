import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type FunctionArg, parse, type Select, type Token } from '@messageformat/parser'
import { catalogue } from '../app/i18n/catalogue'
import { makeWhenStale } from './freshness'

const FOLDER = 'app/i18n/generated/messages'
const MARKDOWN_LINK = /\[([^[\]]+)\]\(\{(\w+)\}\)/g
const ARGUMENT_NAME = /^[A-Z][A-Z0-9_]*$/

const quote = (text: string) => JSON.stringify(text)

/** Upper-case names are the caller's arguments; any other name is a setting of the app. */
const valueNamed = (name: string) => (ARGUMENT_NAME.test(name) ? `a.${name}` : `appConfig.${name}`)

function formatterCall({ key, arg, param = [] }: FunctionArg): string {
  const option = param
    .map((token) => (token.type === 'content' ? token.value : '{}'))
    .join('')
    .trim()
  if (key === 'link') return `new Link(${quote(option)}, ${valueNamed(arg)})`
  if (key === 'max' && /^\d+$/.test(option)) return `max(${valueNamed(arg)}, ${option})`
  if (key === 'convert' && option === 'm, mi, miles') return `metresAsMiles(${valueNamed(arg)})`
  throw new Error(`Unknown formatter "${key}, ${option}"`)
}

/** Select and plural alike compare the value's text form, because plurals have exact cases (`=1`) only. */
function choice({ type, arg, cases }: Select, counted: string | undefined): string {
  const isPlural = type !== 'select'
  const branch = (tokens: Token[]) => pieces(tokens, isPlural ? arg : counted)
  const other = cases.find(({ key }) => key === 'other')
  if (!other) throw new Error(`The choice on ${arg} has no "other" branch`)

  const conditions = cases
    .filter((candidate) => candidate !== other)
    .map(({ key, tokens }) => {
      if (isPlural && !key.startsWith('=')) throw new Error(`The plural case "${key}" is not exact`)
      return `String(${valueNamed(arg)}) === ${quote(isPlural ? key.slice(1) : key)} ? ${branch(tokens)} : `
    })
  return `...(${conditions.join('')}${branch(other.tokens)})`
}

/** `counted` names the argument that `#` stands for. */
function piece(token: Token, counted: string | undefined): string {
  switch (token.type) {
    case 'content':
      return quote(token.value)
    case 'argument':
      return valueNamed(token.arg)
    case 'octothorpe':
      return counted ? valueNamed(counted) : quote('#')
    case 'function':
      return formatterCall(token)
    default:
      return choice(token, counted)
  }
}

const pieces = (tokens: Token[], counted?: string): string =>
  `[${tokens.map((token) => piece(token, counted)).join(', ')}]`

const isPlain = (source: string) => !source.includes('{')

/** The code of one message: its text, or a function from the arguments to its pieces. */
export function compileMessage(source: string): string {
  if (isPlain(source)) return quote(source)
  // Apostrophes are plain characters in the catalogue, while the parser reads a single one as a quote.
  const pattern = source.replaceAll("'", "''").replace(MARKDOWN_LINK, '{$2, link, $1}')
  return `(a) => ${pieces(parse(pattern))}`
}

function compileEntry([key, source]: [string, string]): string {
  try {
    return `  ${quote(key)}: ${compileMessage(source)},`
  } catch (cause) {
    throw new Error(`The message "${key}" does not compile`, { cause })
  }
}

/** Turns the catalogue into code, so that no message is parsed while the app runs. */
export function compileMessages(): Promise<void> {
  return makeWhenStale({
    folder: FOLDER,
    sources: ['app/i18n/catalogue', 'scripts/compileMessages.ts'],
    async make() {
      const entries = Object.entries<string>(catalogue)
      const plainTexts = Object.fromEntries(entries.filter(([, source]) => isPlain(source)))
      const lines = [
        "import { appConfig } from '../../../config/appConfig'",
        "import { Link, max, type Message, metresAsMiles } from '../../messageRuntime'",
        '',
        // Engines read JSON several times faster than the same table as code.
        `export const enMessages: Record<string, Message> = { ...JSON.parse(${quote(JSON.stringify(plainTexts))}),`,
        ...entries.filter(([, source]) => !isPlain(source)).map(compileEntry),
        '}',
      ]
      writeFileSync(join(FOLDER, 'index.ts'), `${lines.join('\n')}\n`)
    },
  })
}
