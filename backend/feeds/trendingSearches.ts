import type { SearchRequest, TrendingSearch } from '../../contract/feeds'
import { geoPoint, type LatLng } from '../../contract/values'
import type { Call } from '../api/call'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { isWithin } from '../places/areas'
import { blurred, LISTING_BLUR_METRES } from '../records/blur'
import { TRENDING_PHRASES } from '../seed/trendingPhrases'
import { RADIUS_METRES } from './stretches'
import { wordsOf } from './words'

export const SEARCHES_COUNT_DAYS = 30
const LONGEST_PHRASE = 100

/** A person counts once a day for a phrase, however often they refresh. Related listings are no search. */
export async function countSearch({ query, caller }: Call, request: SearchRequest) {
  const isTyped = request.optional_category_ids.length + request.excluded_product_ids.length === 0
  const phrase = wordsOf(request.keywords.join(' ')).join(' ')
  if (!isTyped || request.page_info?.cursor || !phrase || phrase.length > LONGEST_PHRASE) return
  const { latitude, longitude } = blurred(geoPoint(request.geo_location), LISTING_BLUR_METRES)
  await query(sql`
    insert into search_made (person_id, phrase, lat, lng, created_at)
    values (${caller.id}, ${phrase}, ${latitude}, ${longitude}, ${new Date()}) on conflict do nothing`)
}

/** What people around search most, and after it the stock phrases. */
export const trendingSearches = ({ query }: Queries, around: LatLng, limit: number, offset: number) =>
  query<TrendingSearch>(sql`
    with searched as (
      select phrase, count(*) from search_made
      where created_at > now() - make_interval(days => ${SEARCHES_COUNT_DAYS})
        and ${isWithin({ lat: sql`lat`, lng: sql`lng` }, around, RADIUS_METRES.far)}
      group by phrase)
    select phrase as raw_search_phrase, coalesce(searched.count, ${TRENDING_PHRASES.length + 1} - rank) as doc_count
    from searched full join unnest(${TRENDING_PHRASES}::text[]) with ordinality as stock (phrase, rank) using (phrase)
    order by searched.count desc nulls last, rank, phrase limit ${limit} offset ${offset}`)
