import { type EntitiesState, entities } from '../app/store/entities/entities'
import {
  updateEntities,
  updateProductsLikedByUser,
  updateTeamMemberCount,
} from '../app/store/entities/entityActions'
import type { RecordOf } from '../contract/records'
import { sampleProduct } from '../testing/sampleRecords'
import { median } from './measuring/median'

const PAGE_SIZE = 50
const TABLE_SIZES = [500, 20_000]
const ROUNDS = 400
/**
 * How much longer a page may take in a large store than in a small one, for noise and processor caches. If the time
 * grew with the size, it would be some 40 times as long.
 */
const ALLOWED_RATIO = 1.5

type Page = RecordOf<'product'>[]

/** Each listing includes an owner of its own and the category. */
const listings = (prefix: string, length: number): Page =>
  Array.from({ length }, (_, at) => sampleProduct(`${prefix}-${at}`, {}, `owner-${prefix}-${at}`))

/** All that a page of a feed writes: records, likes and team sizes. */
const store = (state: EntitiesState | undefined, page: Page) =>
  [
    updateProductsLikedByUser('me', Object.fromEntries(page.map(({ _id }) => [_id, false]))),
    updateTeamMemberCount(Object.fromEntries(page.map(({ id }) => [id, 0]))),
  ].reduce(entities, entities(state, updateEntities(page)))

const filled = (records: number) => store(undefined, listings('old', records / 2))

function costStaysTheSame(): boolean {
  const cases = TABLE_SIZES.map((size) => ({ size, state: filled(size), times: [] as number[] }))
  // The sizes take turns, so that a busy machine slows both alike.
  for (let round = 0; round < ROUNDS; round++) {
    for (const { state, times } of cases) {
      const page = listings(`new-${round}`, PAGE_SIZE)
      const start = performance.now()
      store(state, page)
      times.push(performance.now() - start)
    }
  }
  for (const { size, times } of cases) {
    console.log(`  a page of ${PAGE_SIZE} listings into ${size} records: ${median(times).toFixed(3)} ms`)
  }
  const [small = Number.NaN, large = Number.NaN] = cases.map(({ times }) => median(times))
  console.log(`  ratio ${(large / small).toFixed(2)} (at most ${ALLOWED_RATIO})`)
  return large / small <= ALLOWED_RATIO
}

function unchangedStaysIdentical(): boolean {
  const records = ({ table }: EntitiesState) => Object.values(table).flatMap<object>((it) => it.values())
  const before = filled(500)
  const page = listings('old', PAGE_SIZE)
  const isSameState = store(before, page) === before
  console.log(`  the same page again leaves the state identical: ${isSameState}`)

  const known = new Set(records(before))
  const cheaper = page.map((listing, at) => (at === 0 ? { ...listing, price: 1 } : listing))
  const renewed = records(store(before, cheaper)).filter((record) => !known.has(record)).length
  console.log(`  the page with one changed listing renews ${renewed} of ${known.size} records`)
  return isSameState && renewed === 1
}

export const measure = () => [costStaysTheSame(), unchangedStaysIdentical()].every(Boolean)
