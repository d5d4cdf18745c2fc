import type { RecordOf } from '../../contract/records'
import { typeless } from '../../contract/values'
import { tellAlertHolders } from '../alerts/matching'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { sendPush } from '../notices/push'
import { quotable, titleOf } from '../notices/quoting'
import { livesNear } from './audience'

export const nearbyNewsTable = `
  create table nearby_news (person_id text primary key, told_at timestamptz not null)`

/** Serves the box around a circle, for which the index by distance is no help. */
export const positionIndex = 'create index on person (lat, lng)'

type Listing = RecordOf<'product'>

async function tellFollowers(context: Context, listing: Listing) {
  const from = typeless(listing.owner.id)
  const seller = await context.records.require('tolvane_user', from)
  const account = await context.records.require('priv_user', from)
  if (account.notify_friends_about_my_new_item === false || account.hide_items_from_friends) return
  const followers = await context.query<{ id: string }>(
    sql`select follower_id as id from follow where followed_id = ${from}`,
  )
  await sendPush(context, {
    to: followers.map(({ id }) => id),
    from,
    unless: 'new_item_from_friends_notification_enabled',
    data: {
      tolvane_notification_type: 'friend_new_item',
      tolvane_message_ios: `${quotable(seller.display_first_name, 'Someone')} has just listed "${titleOf(listing)}"`,
      tolvane_product_id: listing._id,
    },
  })
}

/** Tells the people nearby of a new listing, but each of them only once a day. */
async function tellPeopleNearby(context: Context, { display_geo, owner }: Listing) {
  if (!display_geo) return
  const from = typeless(owner.id)
  // Those who were told are left out before the insert, which would lock their rows against the next post.
  const untold = await context.query<{ id: string }>(sql`
    insert into nearby_news
    select id, now() from person
    where id <> ${from} and ${livesNear(display_geo)}
      and not exists (select from nearby_news where person_id = id and told_at > now() - interval '1 day')
    on conflict (person_id) do update set told_at = now()
    returning person_id as id`)
  await sendPush(context, {
    to: untold.map(({ id }) => id),
    from,
    unless: 'new_item_notification_enabled',
    data: {
      tolvane_notification_type: 'region_feed_new_products',
      tolvane_message_ios: 'There are new listings near you',
    },
  })
}

/** Everybody who is to hear of a new listing does so from here. It runs after the post, which waits for nobody. */
export async function announceListing(context: Context, listing: Listing) {
  await tellAlertHolders(context, listing)
  await tellFollowers(context, listing)
  await tellPeopleNearby(context, listing)
}
