import { posix } from 'node:path'

/**
 * The floors of the app, from the top. A folder may import those on the lines below its own; folders on one
 * line don't import each other.
 */
const APP_FLOORS = [
  ['shell'],
  ['home', 'product', 'profile', 'social', 'settings'],
  ['sell'],
  ['messaging'],
  ['search'],
  ['groups'],
  ['feeds'],
  ['promotion'],
  ['deal'],
  ['people'],
  ['sharing', 'prompts'],
  ['account'],
  ['ui'],
  ['navigation'],
  ['data'],
  ['img'],
  ['store'],
  ['i18n'],
  ['config'],
].map((line) => line.map((name) => `app/${name}`))

/** App and back end are two houses on one ground. */
const HOUSES = [
  [...APP_FLOORS, ['device'], ['contract']],
  [['backend'], ['contract']],
]

const folderOf = (path: string) => path.split('/', path.startsWith('app/') ? 2 : 1).join('/')

const depthIn = (house: string[][], folder: string) => house.findIndex((line) => line.includes(folder))

/** What is wrong with importing `specifier` in `file`, and what to do about it; null when nothing is. */
export function objectionTo(file: string, specifier: string): string | null {
  if (!specifier.startsWith('.')) return null
  const from = folderOf(file)
  const to = folderOf(posix.join(posix.dirname(file), specifier))
  const house = HOUSES.find((floors) => depthIn(floors, from) >= 0)
  if (!house) return `${from} is on no floor: give it one in scripts/floors.ts.`
  if (from === to || depthIn(house, to) > depthIn(house, from)) return null
  if (depthIn(house, to) < 0) return `${to} is not part of ${from}'s side: share it through contract/.`
  return (
    `${to} is not below ${from}. Open its page by route name, move the piece down to a floor that both ` +
    `may use, or say what happened (an action or a bus event) and let ${to} react.`
  )
}
