import { type Sql, sql } from '../database/sql'
import type { Reading } from './orders'

const MOST_WORDS = 20
const INTEREST_DAYS = 30

/** Letters and digits only, so that nothing typed is an operator of the text search. */
export const wordsOf = (text: string) =>
  (text.toLowerCase().match(/[\p{L}\p{N}][\p{L}\p{M}\p{N}]*/gu) ?? []).slice(0, MOST_WORDS)

const beginWords = (spaced: Sql) =>
  sql`listing_words(listing.fields) @@ to_tsquery('simple', replace(${spaced}, ' ', ':* & ') || ':*')`

/** Every word of the text begins a word of the listing's name or description. Blank text asks nothing. */
export function hasWords(text: string): Sql | undefined {
  if (!text.trim()) return undefined
  const words = wordsOf(text)
  if (words.length === 0) return sql`false`
  // As a subquery it is looked up in the index once, and never worked out from the text of every row.
  return sql`listing._id in (select _id from product listing where ${beginWords(sql`${words.join(' ')}::text`)})`
}

/**
 * Holds for every listing that `hasWords` finds, and for few others. For listings that are tried one by one,
 * to which the index is no help: taking a text apart costs ten times as much as this.
 */
export function mayHaveWords(text: string): Sql {
  // Beyond these letters the database may have its own idea of lower case.
  const plain = wordsOf(text).filter((word) => /^[a-z\d]+$/.test(word))
  return sql`lower(concat(name, ' ', fields->>'description')) like all(${plain.map((word) => `%${word}%`)})`
}

/** Shares a category or a keyword with what the reader lately viewed or liked, or answers a search of theirs. */
export function isOfInterest({ readerId, asOf }: Reading): Sql {
  const lately = sql`between ${asOf}::timestamptz - make_interval(days => ${INTEREST_DAYS}) and ${asOf}`
  const noticed = sql`
    select product_id from product_view where person_id = ${readerId} and viewed_at ${lately}
    union select product from product_like where tolvane_user = ${readerId} and _created_at ${lately}`
  return sql`listing.category in (select category from product where _id in (${noticed}))
    or listing._id in (select alike.product from product_keyword seen join product_keyword alike using (keyword)
      where seen.product in (${noticed}))
    or listing._id in (select listing._id from search_made join product listing on ${beginWords(sql`phrase`)}
      where person_id = ${readerId} and created_at ${lately})`
}
