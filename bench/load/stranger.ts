// One stranger, in a process of his own so that he slows nobody who measures: `stranger.ts <flood> <seconds> <origin>…`
import { setTimeout as sleep } from 'node:timers/promises'
import { anonymousPerson, type Person } from '../../testing/people'
import { FLOODS, NETWORK } from './floods'

const [name = '', seconds, ...origins] = process.argv.slice(2)
const flood = FLOODS[name]
if (!flood) throw new Error(`There is no flood of ${name}`)
const visitors = await Promise.all(origins.map((origin) => anonymousPerson(origin, NETWORK)))
const end = performance.now() + Number(seconds) * 1000
let [served, refused] = [0, 0]

const goOn = async (visitor: Person) => {
  while (performance.now() < end) {
    try {
      await flood.ask(visitor)
      served++
    } catch {
      refused++
      await sleep(500)
    }
  }
}
await Promise.all(
  Array.from({ length: flood.atOnce }, (_, index) => goOn(visitors[index % visitors.length] as Person)),
)
console.log(`${flood.atOnce} ${name} at once, ${served} served and ${refused} refused`)
