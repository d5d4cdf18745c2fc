import type { RecordOf } from '../../contract/records'
import { reference } from '../../contract/values'
import type { Context } from '../context'
import { sql } from '../database/sql'

/** With this many in its name, a listing needs none of its description. */
const ENOUGH_KEYWORDS = 3
const MOST_KEYWORDS = 8

const EMPTY_WORDS = new Set(
  `about after again all also always and any anyone are been both but can come comes does every for from had has
  have her here his included into its just like more most much never not off once one only our out per she some
  still than that the their them then there they this three too two very was were what when where who will with
  without you your enough get gets got make makes made new set sets use used way well`.split(/\s+/),
)

const tellingWordsOf = (text: string) =>
  (text.toLowerCase().match(/\p{L}[\p{L}\p{N}]{2,}/gu) ?? []).filter(
    (word) => word.length <= 40 && !EMPTY_WORDS.has(word),
  )

/** The telling words of a listing's name, filled up from its description when they are few. */
export function keywordsOf({ name, description }: { name: string; description: string }): string[] {
  const named = new Set(tellingWordsOf(name))
  const all = [...new Set([...named, ...tellingWordsOf(description)])]
  return all.slice(0, Math.min(Math.max(named.size, ENOUGH_KEYWORDS), MOST_KEYWORDS))
}

/** The keyword records of a listing, in the order of its words. */
export async function findKeywords({ records }: Context, listing: RecordOf<'product'>) {
  const product = reference('product', listing._id)
  const links = await records.find('product_keyword', { product })
  const keywords = await records.getMany(
    'keyword',
    links.map(({ keyword }) => keyword.id),
  )
  return keywordsOf(listing).flatMap((word) => {
    const id = keywords.find(({ name }) => name === word)?.id
    return links.filter(({ keyword }) => keyword.id === id)
  })
}

/** Replaces the keyword records of the listings. */
export async function writeKeywords({ records }: Context, products: readonly RecordOf<'product'>[]) {
  const names = [...new Set(products.flatMap(keywordsOf))]
  const known = await records.find('keyword', sql`name = any(${names})`)
  const missing = names.filter((name) => !known.some((keyword) => keyword.name === name))
  const added = await records.insertMany(
    'keyword',
    missing.map((name) => ({ fields: { name } })),
  )
  const ids = new Map([...known, ...added].map(({ name, _id }) => [name, _id]))

  await records.deleteWhere('product_keyword', sql`product = any(${products.map(({ _id }) => _id)})`)
  await records.insertMany(
    'product_keyword',
    products.flatMap((product) =>
      keywordsOf(product).flatMap((name) => {
        const id = ids.get(name)
        return id
          ? [{ fields: { product: reference('product', product._id), keyword: reference('keyword', id) } }]
          : []
      }),
    ),
  )
}
