import type { SearchRequest, TrendingSearch } from '../../contract/listings/feeds'
import { fullNameNotReserved } from '../../contract/people/nameRules'
import type { LatLng } from '../../contract/values'
import type { Call } from '../api/call'
import type { Queries } from '../database/database'
import { type Sql, sql } from '../database/sql'
import { isWithin } from '../places/areas'
import { TRENDING_PHRASES } from '../seed/trendingPhrases'
import { IS_ON_SALE, RADIUS_METRES } from './stretches'
import { hasWords, wordsOf } from './words'

export const SEARCHES_COUNT_DAYS = 30

// Anybody may ask what is trending anywhere. So that this tells nothing of one person, a phrase needs several,
// and of a search's place only the area is kept, a square some 28 km high.
const FEWEST_PEOPLE = 3
export const AREA_DEGREES = 0.25

const coarse = (degrees: number) => Math.round(degrees / AREA_DEGREES) * AREA_DEGREES

export const trendTables = `
  update search_made set lat = round(lat * 4) / 4, lng = round(lng * 4) / 4;
  create table trend_news (person_id text primary key, told_at timestamptz not null);
`

/** Whether people were selling what the phrase names when it was searched. Older searches count as if they were. */
export const offeredSearches = 'alter table search_made add is_offered boolean not null default true'

const LISTINGS_ASKED = 200

/**
 * Whether the person has confirmed a phone number. Only the words of such people are shown to everybody: accounts cost
 * nothing, phone numbers do.
 */
const hasPhone = (personId: Sql) => sql`
  exists (select from tolvane_user where _id = ${personId} and fields->'mobile_verified' = 'true')`

/** Whether several people have something on sale under this name, which keeps out names of people and slogans. */
const isOffered = (phrase: string) => sql`
  (select count(distinct owner) >= ${FEWEST_PEOPLE}
    from (
      select owner, name from product listing
      where ${IS_ON_SALE} and not disabled and not is_shutdown and ${hasWords(phrase) ?? sql`false`}
      limit ${LISTINGS_ASKED}) answering
    where listing_words(jsonb_build_object('name', name)) @@ asked_words(${phrase}) and ${hasPhone(sql`owner`)})`

/** Whether a phrase may be shown to everybody: it is short, holds no phone number and does not speak for the site. */
export const mayTrend = (phrase: string) =>
  phrase.length <= 40 &&
  phrase.split(' ').length <= 5 &&
  phrase.replace(/\P{N}/gu, '').length < 5 &&
  fullNameNotReserved(phrase)

/**
 * Counts a search that somebody has typed, not one by which the app looks for related listings. It does so after the
 * answer, so that the search itself only reads.
 */
export function countSearch({ afterCommit, caller }: Call, request: SearchRequest) {
  const isTyped = request.optional_category_ids.length + request.excluded_product_ids.length === 0
  const phrase = wordsOf(request.keywords.join(' ')).join(' ')
  if (!isTyped || request.page_info?.cursor || !mayTrend(phrase)) return
  const { lat, lng } = request.geo_location
  const counts = sql`${hasPhone(sql`${caller.id}`)} and ${isOffered(phrase)}`
  const made = sql`
    insert into search_made (person_id, phrase, lat, lng, created_at, is_offered)
    values (${caller.id}, ${phrase}, ${coarse(lat)}, ${coarse(lng)}, ${new Date()}, ${counts})
    on conflict do nothing`
  afterCommit(({ database }) => database.query(made.prepared()))
}

const searchedAround = (around: LatLng) => sql`
  select phrase, count(distinct person_id) from search_made
  where is_offered and created_at > now() - make_interval(days => ${SEARCHES_COUNT_DAYS})
    and ${isWithin({ lat: sql`lat`, lng: sql`lng` }, around, RADIUS_METRES.far)}
  group by phrase having count(distinct person_id) >= ${FEWEST_PEOPLE}`

/** What most people around have searched, of the site's own phrases alone: it is pushed in the site's name. */
export async function mostSearched({ query }: Queries, around: LatLng, limit: number): Promise<string[]> {
  const found = await query<{ phrase: string }>(sql`
    select phrase from (${searchedAround(around)}) searched
    where phrase = any(${TRENDING_PHRASES}) order by count desc, phrase limit ${limit}`)
  return found.map(({ phrase }) => phrase)
}

/** What people around have searched, and after it the stock phrases, which never count for more. */
export const trendingSearches = ({ query }: Queries, around: LatLng, limit: number, offset: number) =>
  query<TrendingSearch>(sql`
    with searched as (${searchedAround(around)}),
      stock as (
        select phrase, rank, ntile(${FEWEST_PEOPLE}) over (order by rank desc) as count
        from unnest(${TRENDING_PHRASES}::text[]) with ordinality as given (phrase, rank))
    select phrase as raw_search_phrase, coalesce(searched.count, stock.count) as doc_count
    from searched full join stock using (phrase)
    order by searched.count desc nulls last, rank, phrase limit ${limit} offset ${offset}`)
