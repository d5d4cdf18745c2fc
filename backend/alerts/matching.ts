import type { RecordOf } from '../../contract/records'
import { reference, toLatLng, typeless } from '../../contract/values'
import { confirmed, firstsIn, isConfirmed, spendOwnIfLeft } from '../api/allowances'
import { isRowAbout, publishRowsWhere } from '../chats/inboxRows'
import type { Context } from '../context'
import { addColumns } from '../database/recordTables'
import { json, sql } from '../database/sql'
import { noteInterest } from '../listings/interest'
import { mayHearOf, sendPush } from '../notices/push'
import { titleOf } from '../notices/quoting'
import { SHOWN_PLACE } from '../people/shownPlaces'
import { reaches } from '../places/areas'
import { storedFields } from '../records/rows'

/** An alert is filed under one of its words, so that a listing meets only those that may well match. */
export const alertIndex = `
  ${addColumns('search_alert', { geo_location: 'point', geo_distance: 'number' })}
  alter table search_alert add column words text[] generated always as (
    tsvector_to_array(to_tsvector('simple', regexp_replace(fields->>'search_keyword', '[[:punct:]]', ' ', 'g')))
  ) stored;
  create index on search_alert ((coalesce(words[1], '')), geo_location_lat) where enabled;
`

/** An alert is filed under the beginning of one of its words. Every listing that it finds has a word that begins so. */
export const alertStems = `
  alter table search_alert drop column words,
    add column asked tsquery generated always as (asked_words(fields->>'search_keyword')) stored,
    add column opening text generated always as (
      coalesce(opening_of((words_of(fields->>'search_keyword'))[1]), '')) stored;
  create index on search_alert (opening, geo_location_lat) where enabled;
`

/** A listing that is taken down and put back again and again is news once in this time. */
const NEWS_PAUSE = '1 day'

/**
 * How many people at most are told of one listing; chance decides who. Anybody can make accounts with alerts, and each
 * person who is told gets a row.
 */
const MOST_TOLD = 1000

type Listing = RecordOf<'product'>

interface Match {
  person_id: string
  is_anonymous: boolean
  alert_id: string
  /** The row that told them of this listing before. */
  row_id: string | null
}

/**
 * For each person the newest alert whose search would find the listing. Both places are the blurred ones: by moving an
 * alert about, one could otherwise find out where the listing is, and by moving a listing, where the owner of an alert
 * lives. People who chat about the listing are left out, as they hear of it there.
 */
function matchesOf({ query }: Context, { _id, owner, category, price, display_geo }: Listing) {
  if (!display_geo) return []
  return query<Match>(sql`
    with posted as materialized (select listing_words(fields) as words from product where _id = ${_id}),
    openings as materialized (
      select array(
        select distinct left(translate(word, 'y', 'i'), size)
        from posted, unnest(tsvector_to_array(words)) word, generate_series(1, length(word)) size
      ) || ''::text as texts),
    matching as materialized (
      select distinct on (person_id) coalesce(owner, a_owner) as person_id, owner is null as is_anonymous,
        _id as alert_id
      from search_alert
      where enabled and opening = any((select texts from openings)::text[])
        and ${reaches(SHOWN_PLACE, sql`geo_distance`, toLatLng(display_geo))}
        and ((select words from posted) @@ asked or trim(fields->>'search_keyword') = '')
        and (fields->'category_enabled' = 'false' or fields->'categories' = '[]'
          or fields->'categories' ? ${typeless(category.id)})
        and (fields->'price_enabled' = 'false'
          or ${price}::float8 between coalesce((fields->>'min_price')::float8, 0)
            and coalesce((fields->>'max_price')::float8, 'infinity'))
      order by person_id, _updated_at desc)
    select matching.*, chat_feed._id as row_id from matching
    left join chat_feed on ${isRowAbout(sql`person_id`, _id)}
    where exists (select from priv_user
        where _id = person_id and ${mayHearOf(owner.id)} offset 0)
      and (chat_feed._id is null
        or topic is null and chat_feed._updated_at < now() - ${NEWS_PAUSE}::text::interval)
    order by ${confirmed(sql`person_id`)} desc, is_anonymous, random() limit ${MOST_TOLD}`)
}

async function writeAlertRows(context: Context, listing: Listing, matches: readonly Match[]) {
  const rows = matches.map(({ person_id, is_anonymous, alert_id, row_id }) => ({
    row_id,
    person_id,
    fields: storedFields({
      feed_type: 'search_alert',
      tolvane_user: reference('tolvane_user', person_id),
      a_user: is_anonymous ? reference('a_user', person_id) : undefined,
      product: reference('product', listing._id),
      product_owner: listing.owner,
      product_buyer: reference('tolvane_user', person_id),
      search_alert: reference('search_alert', alert_id),
      cached_message_count: 0,
      is_archived: false,
    }),
  }))
  const written = await context.query<{ _id: string }>(sql`
    insert into chat_feed (_id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields)
    select coalesce(row_id, gen_random_uuid()::text), now(), now(), person_id, person_id, '[]', fields
    from jsonb_to_recordset(${json(rows)}) as given (row_id text, person_id text, fields jsonb)
    on conflict (_id) do update set _updated_at = excluded._updated_at, fields = excluded.fields
    returning _id`)
  await publishRowsWhere(context, sql`_id = any(${written.map(({ _id }) => _id)})`)
}

/**
 * Pushes a listing to those whose alerts find it, once an hour at most for each alert. Only a seller who has confirmed
 * something puts words on other people's phones.
 */
async function tellByPush(context: Context, listing: Listing, matches: readonly Match[]) {
  const owner = await context.records.require('tolvane_user', typeless(listing.owner.id))
  if (!(await spendOwnIfLeft(context, 'pushesToStrangers', owner._id))) return
  const isKnown = isConfirmed(owner)
  const keyOf = ({ alert_id }: Match) => `finds of ${alert_id}${isKnown ? '' : ' by strangers'}`
  const due = await firstsIn(context, matches.map(keyOf), '1 hour')
  await sendPush(context, {
    to: matches.filter((match) => due.has(keyOf(match))).map(({ person_id }) => person_id),
    data: {
      tolvane_notification_type: 'search_alert',
      tolvane_message_ios: `Your alert just found "${isKnown ? titleOf(listing) : 'something'}"`,
      tolvane_product_id: listing._id,
    },
  })
}

/** Gives each person whose alert finds a new listing an inbox row and a push. */
export async function tellAlertHolders(context: Context, listing: Listing) {
  const matches = await matchesOf(context, listing)
  if (matches.length === 0) return
  await writeAlertRows(context, listing, matches)
  await noteInterest(
    context,
    matches.map(({ person_id }) => ({ product_id: listing._id, person_id })),
  )
  await tellByPush(context, listing, matches)
}
