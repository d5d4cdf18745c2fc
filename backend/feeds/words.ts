import { type Sql, sql } from '../database/sql'
import type { Reading } from './orders'

const MOST_WORDS = 20
const MOST_WORDS_OF_ALL = 50
const INTEREST_DAYS = 30
const LATEST_SEARCHES = 20

/**
 * A word finds what begins with it and what has its stem, so "bikes" finds a bike and "baby" what is for babies.
 * The stems are English; words of other languages are found by their beginnings.
 */
export const wordStems = `
  create or replace function listing_words(fields jsonb) returns tsvector language sql immutable cost 1000 as $$
    select to_tsvector('simple', words) || to_tsvector('english', words) from regexp_replace(
      coalesce(fields->>'name', '') || ' ' || coalesce(fields->>'description', ''), '[[:punct:]]', ' ', 'g') words
  $$;
  reindex index product_listing_words_idx;

  create function words_of(phrase text) returns text[] language sql immutable as $$
    select tsvector_to_array(to_tsvector('simple', regexp_replace(phrase, '[[:punct:]]', ' ', 'g')))
  $$;
  create function stem_of(word text) returns text language sql immutable as $$
    select coalesce((tsvector_to_array(to_tsvector('english', word)))[1], word)
  $$;
  create function asked_words(phrase text) returns tsquery language sql immutable as $$
    select to_tsquery('simple', string_agg('(' || word || ':*|' || stem_of(word) || ')', '&'))
    from unnest(words_of(phrase)) word
  $$;

  -- What every word that answers this one begins with, if y counts as i: using and used, dry and dried, die and dying.
  create function opening_of(word text) returns text language sql immutable as $$
    select translate(left(stem_of(word), -1), 'y', 'i')
  $$;
`

/** The functions that call others, with these calls bound once: a restored dump runs them with an empty search path. */
export const boundWords = `
  create or replace function asked_words(phrase text) returns tsquery language sql immutable begin atomic
    select to_tsquery('simple', string_agg('(' || word || ':*|' || stem_of(word) || ')', '&'))
    from unnest(words_of(phrase)) word;
  end;
  create or replace function opening_of(word text) returns text language sql immutable
    return translate(left(stem_of(word), -1), 'y', 'i');
`

/** Letters and digits only, so that nothing typed is an operator of the text search. */
export const wordsOf = (text: string) =>
  (text.toLowerCase().match(/[\p{L}\p{N}][\p{L}\p{M}\p{N}]*/gu) ?? []).slice(0, MOST_WORDS)

const answers = (phrase: Sql) => sql`listing_words(listing.fields) @@ asked_words(${phrase})`

/** The condition that a listing's name and description have every word of the text; none for a blank text. */
export function hasWords(text: string): Sql | undefined {
  if (!text.trim()) return undefined
  const words = wordsOf(text)
  if (words.length === 0) return sql`false`
  // As a subquery it is looked up in the index once, and never worked out from the text of every row.
  return sql`listing._id in (select _id from product listing where ${answers(sql`${words.join(' ')}`)})`
}

/** A condition for each text, as long as all of them together hold no more words than can be looked up quickly. */
export function haveWords(texts: readonly string[]): Sql[] {
  let left = MOST_WORDS_OF_ALL
  return texts.flatMap((text) => {
    left -= wordsOf(text).length
    return (left >= 0 && hasWords(text)) || []
  })
}

/**
 * Holds for every listing that `hasWords` finds, and for few others. For listings that are tried one by one,
 * to which the index is no help: taking a text apart costs ten times as much as this.
 */
export const mayHaveWords = (text: string) => sql`
  translate(lower(concat(name, ' ', fields->>'description')), 'y', 'i')
    like all(array(select '%' || opening_of(word) || '%' from unnest(words_of(${text})) word))`

/**
 * The condition that a listing shares a category or a keyword with what the reader lately viewed or liked, or answers a
 * search of theirs.
 */
export function isOfInterest({ readerId, asOf }: Reading): Sql {
  const lately = sql`between ${asOf}::timestamptz - make_interval(days => ${INTEREST_DAYS}) and ${asOf}`
  const noticed = sql`
    select product_id from product_view where person_id = ${readerId} and viewed_at ${lately}
    union select product from product_like where tolvane_user = ${readerId} and _created_at ${lately}`
  return sql`listing.category in (select category from product where _id in (${noticed}))
    or listing._id in (select alike.product from product_keyword seen join product_keyword alike using (keyword)
      where seen.product in (${noticed}))
    or listing._id in (select listing._id from (
        select phrase from search_made where person_id = ${readerId} and created_at ${lately}
        order by created_at desc limit ${LATEST_SEARCHES}) latest
      join product listing on ${answers(sql`phrase`)})`
}
