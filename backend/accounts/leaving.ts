import { type ActiveState, type PrivUser, VERIFIED_FLAGS } from '../../contract/people/peopleRecords'
import { reference } from '../../contract/values'
import { spendAllowance } from '../api/allowances'
import { DEFAULT_LISTING_PICTURE, DEFAULT_PROFILE_PICTURE } from '../assets/defaultPictures'
import { publishToPerson } from '../channels/publish'
import type { Context, Services } from '../context'
import type { Queries } from '../database/database'
import { identifier, json, type Sql, sql } from '../database/sql'
import { endWaitsFor } from '../deals/clock'
import { removeListingsOf } from '../deals/offSale'
import { stepBackFromOffers } from '../deals/takeStep'
import { removeMember } from '../groups/membership'
import { mediaFields } from '../listings/posting'
import { canSendMail, mailboxOf, sendMail } from '../notices/outbox'
import { recountPeople } from '../people/counters'
import { ownRecords } from '../people/people'
import { dropConnectionsOf } from '../people/sessions'
import { notAllowed } from '../refusals'
import { endLinksOf, sendLink } from './accountLinks'
import { addressOf } from './emailAddresses'

/** The server's own tables in which a person has rows under `person_id`. */
export const PERSONAL_TABLES = [
  'featured_listing',
  'password',
  'former_password',
  'wrong_password',
  'social_identity',
  'account_link',
  'former_address',
  'counted_view',
  'nearby_news',
  'address_book',
  'announced_newcomer',
  'trend_news',
  'listing_news',
  'chat_mail',
  'paypal_onboarding',
  'removal_reason',
  'product_view',
  'product_interest',
  'search_made',
  'report',
]

export const senderPlaceIndex = `
  create index on message ((fields->'sender'->>'$id')) where fields ? 'sender_geo'`

/** The public record keeps a copy of the state, so that others see the shop disappear, and come back later. */
export async function setActiveState({ records }: Context, personId: string, active_state: ActiveState) {
  await records.update({ recordType: 'priv_user', _id: personId }, { active_state })
  await records.update({ recordType: 'tolvane_user', _id: personId }, { active_state })
}

/**
 * Every device of the person hears of it and logs out. Their sessions stay, so that one that was out of reach can
 * learn why; the server answers nothing else to them.
 */
async function leave(context: Context, personId: string, active_state: ActiveState) {
  await setActiveState(context, personId, active_state)
  await publishToPerson(context, personId, {
    action: 'action_user_deactivate',
    ...(await ownRecords(context, personId)),
  })
  await dropConnectionsOf(context, personId)
}

/** Nothing is removed: feeds leave out whoever is not active, and the next login brings it all back. */
export async function deactivateAccount(context: Context, personId: string) {
  await context.records.update({ recordType: 'priv_user', _id: personId }, { deactivated_at: new Date() })
  await leave(context, personId, 'deactivated')
}

export async function suspendAccount(context: Context, personId: string, isSuspended: boolean) {
  const account = await context.records.require('priv_user', personId)
  const { active_state, state_before_suspension = 'active' } = account
  if (active_state === 'closed') throw new Error('This account is closed for good.')
  if (isSuspended === (active_state === 'suspended')) return
  await context.records.update({ recordType: 'tolvane_user', _id: personId }, { disabled: isSuspended })
  if (!isSuspended) return setActiveState(context, personId, state_before_suspension)
  await context.records.update(account, { state_before_suspension: active_state })
  // A link to close the account would free its number and address for a new one.
  await endLinksOf(context, personId)
  await leave(context, personId, 'suspended')
  await endWaitsFor(context, personId)
}

/** An address that was merely typed in may be a thief's, so it gets the link only when nothing else can. */
export async function sendClosingLink(context: Context, personId: string) {
  const { email, username } = await context.records.require('priv_user', personId)
  const address = (await addressOf(context, personId))?.address ?? (username ? undefined : email)
  const receiver = address || username
  if (!receiver) throw notAllowed()
  await sendLink(context, 'close-account', { personId, address: receiver })

  // The app tells the person to look into this inbox.
  if (email && email !== address && canSendMail(context)) {
    await spendAllowance(context, 'linksToReceiver', `close-account ${mailboxOf(email)}`)
    const text = `This address is new to your account, so the link went to your ${address ? 'former address' : 'phone'}.`
    await sendMail(context, { to: email, subject: 'Confirm closing your account', text })
  }
}

/**
 * Closes the account for good. The short name and the listings stay as shells, because other people's chats show them.
 */
export async function closeAccount(context: Context, personId: string) {
  await removeListingsOf(context, personId)
  await stepBackFromOffers(context, personId)
  await shutDownShop(context, personId)
  await endWaitsFor(context, personId)
  await cutTies(context, personId)
  await erasePrivateData(context, personId)
  await leave(context, personId, 'closed')
}

async function shutDownShop({ records, query }: Context, personId: string) {
  for (const listing of await records.find('product', { owner: reference('tolvane_user', personId) })) {
    await records.update(
      listing,
      {
        is_shutdown: true,
        geo: listing.display_geo,
        ...mediaFields([{ image: DEFAULT_LISTING_PICTURE, width: 480, height: 480 }]),
      },
      { remove: ['location', 'grg_addr_components'] },
    )
    await records.deleteWhere('productImage', { product: reference('product', listing._id) })
  }
  // Messages in the chats about these listings show the pictures that were added later.
  await query(sql`
    update message set fields = fields - 'image_data'
    where fields ? 'image_data' and topic in (select _id from topic where product_owner = ${personId})`)
  await records.update(
    { recordType: 'tolvane_user', _id: personId },
    {
      ...Object.fromEntries(VERIFIED_FLAGS.map((flag) => [flag, false])),
      is_shutdown: true,
      search_alert_count: 0,
      profilePic: DEFAULT_PROFILE_PICTURE,
    },
    {
      remove: [
        'profileCoverPic',
        'shop_name',
        'introduction',
        'website_url',
        'theme',
        'countryCode',
        'intercomId',
        'campaign',
        'campaignTags',
        'channel',
      ],
    },
  )
}

async function cutTies(context: Context, personId: string) {
  const { records, query } = context
  const person = reference('tolvane_user', personId)
  for (const { group } of await records.find('group_tolvane_user', { tolvane_user: person })) {
    await removeMember(context, await records.require('group', group.id), personId)
  }
  const follows = await query<{ follower_id: string; followed_id: string }>(
    sql`delete from follow where ${personId} in (follower_id, followed_id) returning follower_id, followed_id`,
  )
  await recountPeople(context, [
    personId,
    ...follows.flatMap((follow) => [follow.follower_id, follow.followed_id]),
  ])
  await records.deleteWhere('blocked_user', { block_by: personId })
  await records.deleteWhere('web_root_name', { entity_id: personId })
}

async function erasePrivateData({ records, query }: Context, personId: string) {
  const owner = reference('tolvane_user', personId)
  await records.deleteWhere('search_alert', { owner })
  await records.deleteWhere('mutual_aid', { owner })
  await records.deleteWhere('chat_feed', { tolvane_user: owner })
  for (const table of PERSONAL_TABLES)
    await query(sql`delete from ${identifier(table)} where person_id = ${personId}`)
  await query(sql`
    delete from push_device where session_digest in (select digest from session where person_id = ${personId})`)
  await query(sql`
    update person set lat = null, lng = null, timezone_offset = null, preferred_languages = null, app_version = null
    where id = ${personId}`)

  await query(sql`
    update message set fields = fields - 'sender_geo'
    where fields ? 'sender_geo' and fields->'sender'->>'$id' = ${owner.id}`)
  await forgetHomes({ query }, sql`${personId}`)
  // What stays is named, not what goes, so that a field added later cannot be forgotten.
  const { pubsub_channel, active_state } = await records.require('priv_user', personId)
  const shell: PrivUser = { is_anonymous: false, active_state, login_channels: [], pubsub_channel }
  await query(sql`update priv_user set fields = ${json(shell)} where _id = ${personId}`)
}

/**
 * Takes the addresses to which these buyers had things sent out of their payments and chats. A parcel that is still to
 * be sent needs its address, which the seller reads in the chat.
 */
async function forgetHomes({ query }: Queries, buyerIds: Sql) {
  await query(
    sql`update paypal_order set shipping = null where shipping is not null and buyer_id in (${buyerIds})`,
  )
  const settled = sql`
    select _id from topic where product_buyer in (${buyerIds}) and 'accepted_with_paypal' <> case
      when state in ('buyer_requested_cancel_deal', 'seller_requested_cancel_deal') then fields->>'prev_state'
      else state end`
  await query(sql`
    update message set fields = fields #- '{message_data,shipping_address}'
    where fields->'message_data' ? 'shipping_address' and topic in (${settled})`)
  await query(sql`
    update topic set fields = jsonb_set(fields #- '{paypal_order_status,shipping_info}', '{timeline}', (
      select coalesce(jsonb_agg(step #- '{message_data,shipping_address}'), '[]')
      from jsonb_array_elements(fields->'timeline') step))
    where fields->'paypal_order_status' ? 'shipping_info' and _id in (${settled})`)
}

/** Goes over the closed accounts again, whose last parcels may have been sent by now, or their deals have ended. */
export const forgetHomesOfClosed = ({ database }: Services) =>
  forgetHomes(database, sql`select _id from priv_user where active_state = 'closed'`)
