import type { NumberType, StoredContact } from './addressBook'

export type Card = Omit<StoredContact, 'recordID'>

interface Property {
  name: string
  /** The words of its parameters, in capitals. */
  marks: string[]
  value: string
}

const NUMBER_TYPES: [mark: string, type: NumberType][] = [
  ['CELL', 'mobile'],
  ['HOME', 'home'],
  ['WORK', 'work'],
]

/** A line goes on after a break and a blank; in quoted-printable, as Android writes names, after "=" and a break. */
function unfold(text: string): string[] {
  const lines: string[] = []
  let isQuoted = false
  for (const line of text.split(/\r\n|\r|\n/)) {
    if (isQuoted && lines.at(-1)?.endsWith('=')) lines.push(lines.pop()?.slice(0, -1) + line)
    else if (/^[ \t]/.test(line)) lines.push((lines.pop() ?? '') + line.slice(1))
    else {
      lines.push(line)
      isQuoted = /^[^:]*QUOTED-PRINTABLE/i.test(line)
    }
  }
  return lines
}

function unquote(value: string, marks: string[]) {
  const isLatin = marks.includes('ISO-8859-1') || marks.includes('WINDOWS-1252')
  const decoder = new TextDecoder(isLatin ? 'latin1' : 'utf-8')
  return value.replace(/(=[\dA-F]{2})+/gi, (run) =>
    decoder.decode(Uint8Array.from(run.slice(1).split('='), (hex) => Number.parseInt(hex, 16))),
  )
}

function propertyOf(line: string): Property {
  const [, head = '', value = ''] = /^((?:[^:"]|"[^"]*")*):(.*)/.exec(line) ?? []
  const [grouped = '', ...marks] = head.toUpperCase().split(/[;=,"]/)
  return {
    name: grouped.slice(grouped.indexOf('.') + 1),
    marks,
    value: marks.includes('QUOTED-PRINTABLE') ? unquote(value, marks) : value,
  }
}

const plain = (value = '') => value.replace(/\\(.)/g, (_, sign) => (/n/i.test(sign) ? ' ' : sign)).trim()

function cardOf(properties: Property[]): Card {
  const all = (wanted: string) => properties.filter(({ name, value }) => name === wanted && value.trim())
  const partsOf = (name: string) => (all(name)[0]?.value.split(/(?<!\\);/) ?? []).map(plain)
  const [familyName = '', givenName = '', middleName = ''] = partsOf('N')
  const fullName = [givenName, middleName, familyName].filter(Boolean).join(' ')
  return {
    displayName: plain(all('FN')[0]?.value) || fullName || (partsOf('ORG')[0] ?? ''),
    givenName,
    middleName,
    familyName,
    emailAddresses: all('EMAIL').map(({ value }) => plain(value)),
    phoneNumbers: all('TEL').map(({ marks, value }) => ({
      number: plain(value).replace(/^tel:/i, ''),
      type: NUMBER_TYPES.find(([mark]) => marks.includes(mark))?.[1] ?? 'others',
    })),
  }
}

/** Reads a contacts file of version 2.1, 3 or 4. A card by which nobody could be reached is left out. */
export function readVCards(text: string): Card[] {
  const cards: Property[][] = []
  for (const property of unfold(text).map(propertyOf)) {
    if (property.name === 'BEGIN') cards.push([])
    else cards.at(-1)?.push(property)
  }
  return cards.map(cardOf).filter((card) => card.phoneNumbers.length + card.emailAddresses.length > 0)
}
