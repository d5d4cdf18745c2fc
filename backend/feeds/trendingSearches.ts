import type { SearchRequest, TrendingSearch } from '../../contract/feeds'
import type { LatLng } from '../../contract/values'
import type { Call } from '../api/call'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { canSendMail, sendMail } from '../notices/outbox'
import { mayBeTold, sendPush } from '../notices/push'
import { isWithin } from '../places/areas'
import { TRENDING_PHRASES } from '../seed/trendingPhrases'
import { RADIUS_METRES } from './stretches'
import { wordsOf } from './words'

export const SEARCHES_COUNT_DAYS = 30
const LONGEST_PHRASE = 100

// Anybody may ask what is trending anywhere. So that this tells nothing of one person, a phrase needs several,
// and of a search's place only the area is kept, a square some 28 km high.
const FEWEST_PEOPLE = 3
const AREA_DEGREES = 0.25

const coarse = (degrees: number) => Math.round(degrees / AREA_DEGREES) * AREA_DEGREES

export const trendTables = `
  update search_made set lat = round(lat * 4) / 4, lng = round(lng * 4) / 4;
  create table trend_news (person_id text primary key, told_at timestamptz not null);
`

/** Related listings are no search. */
export async function countSearch({ query, caller }: Call, request: SearchRequest) {
  const isTyped = request.optional_category_ids.length + request.excluded_product_ids.length === 0
  const phrase = wordsOf(request.keywords.join(' ')).join(' ')
  if (!isTyped || request.page_info?.cursor || !phrase || phrase.length > LONGEST_PHRASE) return
  const { lat, lng } = request.geo_location
  await query(
    sql`insert into search_made (person_id, phrase, lat, lng, created_at)
    values (${caller.id}, ${phrase}, ${coarse(lat)}, ${coarse(lng)}, ${new Date()}) on conflict do nothing`.prepared(),
  )
}

/** What most people around have searched, and after it the stock phrases. */
export const trendingSearches = ({ query }: Queries, around: LatLng, limit: number, offset: number) =>
  query<TrendingSearch>(sql`
    with searched as (
      select phrase, count(distinct person_id) from search_made
      where created_at > now() - make_interval(days => ${SEARCHES_COUNT_DAYS})
        and ${isWithin({ lat: sql`lat`, lng: sql`lng` }, around, RADIUS_METRES.far)}
      group by phrase having count(distinct person_id) >= ${FEWEST_PEOPLE})
    select phrase as raw_search_phrase, coalesce(searched.count, ${TRENDING_PHRASES.length + 1} - rank) as doc_count
    from searched full join unnest(${TRENDING_PHRASES}::text[]) with ordinality as stock (phrase, rank) using (phrase)
    order by searched.count desc nulls last, rank, phrase limit ${limit} offset ${offset}`)

const PEOPLE_IN_A_RUN = 1000

async function tellArea(context: Context, area: LatLng, to: string[]) {
  const phrases = (await trendingSearches(context, area, 3, 0)).map((trend) => trend.raw_search_phrase)
  const text = `People near you are looking for: ${phrases.join(', ')}. Have one to sell?`
  await sendPush(context, {
    to,
    unless: 'trending_searches_notification_enabled',
    data: { tolvane_notification_type: 'trending_searches_push', tolvane_message_ios: text },
  })
  if (!canSendMail(context)) return
  const readers = await context.query<{ email: string }>(sql`
    select email from priv_user
    where ${mayBeTold({ to, unless: 'email_settings_trending_searches_enabled' })} and email <> ''
      and exists (select from tolvane_user where _id = priv_user._id and fields->'email_verified' = 'true')`)
  const mail = { subject: "This week's popular searches", text: `${text}\n\n${context.settings.publicUrl}` }
  for (const { email } of readers) await sendMail(context, { ...mail, to: email })
}

/** Everybody whose place is known hears once a week, from their second week on, what is wanted there. */
export async function tellOfTrends(context: Context) {
  const areas = await context.query<LatLng & { people: string[] }>(sql`
    with due as (
      insert into trend_news
      select id, now() from person join priv_user on _id = id left join trend_news on person_id = id
      where lat is not null and coalesce(told_at, _created_at) < now() - interval '7 days'
      limit ${PEOPLE_IN_A_RUN}
      on conflict (person_id) do update set told_at = now() returning person_id)
    select avg(lat) as lat, avg(lng) as lng, array_agg(id) as people from due join person on id = person_id
    group by round(lat / ${AREA_DEGREES}), round(lng / ${AREA_DEGREES})`)
  for (const { people, ...area } of areas) await tellArea(context, area, people)
}
