import type { NotificationSwitch } from '../../contract/people/peopleRecords'
import type { LatLng } from '../../contract/values'
import type { NotificationType } from '../../contract/wire/channels'
import type { Context } from '../context'
import { identifier, sql } from '../database/sql'
import { SHOWN_POINT } from '../feeds/orders'
import { AREA_DEGREES, mostSearched } from '../feeds/trendingSearches'
import { IS_ON_SALE } from '../listings/onSale'
import { isWithin } from '../places/areas'
import { canSendMail, sendMail } from './outbox'
import { mayBeTold, sendPush } from './push'

const PEOPLE_IN_A_RUN = 1000
const AREA_METRES = 20_000

export const listingNewsTable = `
  create table listing_news (person_id text primary key, told_at timestamptz not null)`

interface WeeklyNews {
  /** Notes when each person's turn last came. */
  table: string
  /** How old an account is when it gets the first. It differs, so that the kinds come on different days. */
  firstAfter: string
  type: NotificationType
  pushSwitch: NotificationSwitch
  mailSwitch: NotificationSwitch
  subject: string
  /** Nothing when there is nothing to tell. */
  textFor(context: Context, area: LatLng): Promise<string | undefined>
}

async function tellArea(context: Context, news: WeeklyNews, area: LatLng, to: string[]) {
  const text = await news.textFor(context, area)
  if (!text) return
  await sendPush(context, {
    to,
    unless: news.pushSwitch,
    data: { tolvane_notification_type: news.type, tolvane_message_ios: text },
  })
  if (!canSendMail(context)) return
  const readers = await context.query<{ email: string }>(sql`
    select email from priv_user where ${mayBeTold({ to, unless: news.mailSwitch })}
      and email <> '' and exists (select from tolvane_user where _id = priv_user._id and fields->'email_verified' = 'true')`)
  const mail = { subject: news.subject, text: `${text}\n\n${context.settings.publicUrl}` }
  for (const { email } of readers) await sendMail(context, { ...mail, to: email })
}

/**
 * Once a week people hear what goes on around the place that is known of them. Visitors don't: only an account
 * has the switches that stop it.
 */
const everyWeek = (news: WeeklyNews) => async (context: Context) => {
  const table = identifier(news.table)
  const areas = await context.query<LatLng & { people: string[] }>(sql`
    with due as (
      insert into ${table}
      select id, now() from person join priv_user on _id = id left join ${table} on person_id = id
      where lat is not null and id in (select _id from tolvane_user where not is_anonymous)
        and coalesce(told_at + interval '7 days', _created_at + ${news.firstAfter}::text::interval) < now()
      limit ${PEOPLE_IN_A_RUN}
      on conflict (person_id) do update set told_at = now()
      returning person_id)
    select avg(lat) as lat, avg(lng) as lng, array_agg(id) as people from due join person on id = person_id
    group by round(lat / ${AREA_DEGREES}), round(lng / ${AREA_DEGREES})`)
  for (const { people, ...area } of areas) await tellArea(context, news, area, people)
}

export const tellOfTrends = everyWeek({
  table: 'trend_news',
  firstAfter: '7 days',
  type: 'trending_searches_push',
  pushSwitch: 'trending_searches_notification_enabled',
  mailSwitch: 'email_settings_trending_searches_enabled',
  subject: "This week's popular searches",
  async textFor(context, area) {
    const phrases = await mostSearched(context, area, 3)
    if (phrases.length === 0) return undefined
    return `People near you are looking for: ${phrases.join(', ')}. Have one to sell?`
  },
})

export const tellOfNewListings = everyWeek({
  table: 'listing_news',
  firstAfter: '10 days',
  type: 'weekly',
  pushSwitch: 'tolvane_weekly_notification_enabled',
  mailSwitch: 'email_settings_weekly_email_enabled',
  subject: 'New near you this week',
  async textFor({ records }, area) {
    const count = await records.count(
      'product',
      sql`_created_at > now() - interval '7 days' and ${isWithin(SHOWN_POINT, area, AREA_METRES)}
        and ${IS_ON_SALE}`,
    )
    if (count === 0) return undefined
    return `${count === 1 ? 'One thing was' : `${count} things were`} listed near you this week. Have a look!`
  },
})
