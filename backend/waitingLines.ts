import { tooBusy } from './refusals'

/** For whom something is done: a call, or a request of which only the network is known. Neither: the server itself. */
export interface Asker {
  network?: string
  caller?: { id: string }
}

/** A campus or a mobile carrier has one address for many people, so a network gets the turns of this many. */
const HEADS_OF_NETWORK = 8
/**
 * How many may wait in one network, and for one person there: an app sends a dozen calls when it starts, and 200 may
 * start at once. Strangers share less, or they would fill the memory and hold up the others.
 */
const MOST_WAITING = { people: [2400, 60], strangers: [600] }

/** Work that takes longer than this counts as several turns. */
const USUAL_TURN_MS = 50

interface Party {
  heads: number
  mostAtOnce: number
  running: number
  waiting: number
  /** When its last turns counted, one for each head. */
  turns: number[]
}

interface Waiting {
  since: number
  parties: Party[]
  begin(): void
}

const mayBegin = ({ parties }: Waiting) => parties.every(({ running, mostAtOnce }) => running < mostAtOnce)

/** Whoever has just had a turn stands behind all who were waiting by then. */
const placeOf = ({ since, parties }: Waiting) =>
  Math.max(since, ...parties.map(({ turns, heads }) => (turns.length < heads ? 0 : (turns[0] ?? 0))))

/**
 * What costs something and is shared by all is done in turns, `places` at a time. A person has one place at a time, a
 * network all but one. Those who ask for one thing after the other are served in the order in which they come. Somebody
 * who asks for a lot at once holds up only himself. Work must not wait for another turn in the same line.
 */
export function waitingLine(places: number) {
  const parties = new Map<string, Party>()
  const waiting = new Set<Waiting>()
  let running = 0

  function partyOf(name: string, heads: number, mostAtOnce: number) {
    const party = parties.get(name) ?? { heads, mostAtOnce, running: 0, waiting: 0, turns: [] }
    parties.set(name, party)
    return party
  }

  function goOn() {
    while (running < places) {
      let next: Waiting | undefined
      for (const one of waiting) if (mayBegin(one) && !(next && placeOf(next) <= placeOf(one))) next = one
      if (!next) break
      waiting.delete(next)
      next.begin()
    }
    if (running === 0) parties.clear()
  }

  return <Result>({ caller, network }: Asker, work: () => Promise<Result>): Promise<Result> =>
    new Promise((resolve, reject) => {
      const own = [partyOf(network ?? 'the server', HEADS_OF_NETWORK, Math.max(1, places - 1))]
      if (caller) own.push(partyOf(caller.id, 1, 1))
      const most = MOST_WAITING[caller ? 'people' : 'strangers']
      if (network && own.some(({ waiting }, index) => waiting >= Number(most[index]))) throw tooBusy()

      async function begin() {
        const start = performance.now()
        const count = (turns: number) => {
          for (const party of own) {
            const latest = Array(Math.min(turns, party.heads)).fill(performance.now())
            party.turns = [...party.turns, ...latest].slice(-party.heads)
          }
        }
        running++
        for (const party of own) {
          party.waiting--
          party.running++
        }
        count(1)
        await Promise.resolve().then(work).then(resolve, reject)
        running--
        for (const party of own) party.running--
        count(Math.floor((performance.now() - start) / USUAL_TURN_MS))
        goOn()
      }
      for (const party of own) party.waiting++
      waiting.add({ since: performance.now(), parties: own, begin })
      goOn()
    })
}

/** Node's four threads hash, decode and draw, but also compress and read files: one is left for what is short. */
export const threadWork = waitingLine(3)
