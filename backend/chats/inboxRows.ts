import type { ChatFeed } from '../../contract/deals/chatRecords'
import { reference, typed, typeless } from '../../contract/values'
import {
  type ChatFeedChannelPayload,
  type ChatFeedFilter,
  chatFeedChannel,
} from '../../contract/wire/channels'
import { type Broadcast, broadcast } from '../channels/broadcast'
import { publishToPerson } from '../channels/publish'
import type { Context } from '../context'
import { identifier, json, type Sql, sql } from '../database/sql'
import { issueBranchPath } from '../links/links'
import { storedFields } from '../records/rows'
import { randomToken } from '../secrets'
import { SUPPORT_ID } from '../seed/basics'
import { type Chat, type Member, memberIdsOf, roleIn, sidesOf, type Topic } from './members'

/** More changed rows of one person than this, and their app is told to load its lists anew. */
const MOST_SINGLE_UPDATES = 20

/** The states of a chat in which nobody has made an offer or agreed on anything. */
export const AT_REST = ['state_listing', 'state_item_sold_to_other', 'state_product_removed']

/** Conditions on the table `chat_feed`. A row's time is that of its chat's last message. */
export const IN_FILTER = {
  all: sql`true`,
  active: sql`((chat_feed.fields->>'cached_message_count')::integer > 0
    or chat_feed._updated_at > now() - interval '14 days'
    or exists (select from topic where topic._id = chat_feed.topic and case when topic.fields->'sold' = 'true'
      then not topic.fields @> '{"buyer_rated": true, "owner_rated": true}' else state <> all(${AT_REST}) end))`,
  selling: sql`coalesce(chat_feed.fields->'product_owner' = chat_feed.fields->'tolvane_user', false)`,
} satisfies Record<ChatFeedFilter, Sql>

/** The rows of a group that moderation has closed are kept but hidden, in case the group comes back. */
export const IS_SHOWN = sql`(chat_feed.group_topic is null or not exists (
  select from group_topic join "group" on "group"._id = group_topic."group"
  where group_topic._id = chat_feed.group_topic and "group".disabled))`

/** As much of a row as its reader is told when it changes. */
interface RowNote {
  id: string
  reader: string
  active: boolean
  selling: boolean
  hasLink: boolean
}

const ROW_NOTE = sql`_id as id, tolvane_user as reader, ${IN_FILTER.active} as active,
  ${IN_FILTER.selling} as selling, fields ? 'branch_path' as "hasLink"`

function whatRowsAreAbout(chat: Chat): Partial<ChatFeed> {
  if (chat.recordType === 'topic') {
    const { product, product_owner, product_buyer } = chat
    return { feed_type: 'normal', topic: reference('topic', chat._id), product, product_owner, product_buyer }
  }
  if (chat.recordType === 'direct_topic') {
    const feed_type = sidesOf(chat).includes(SUPPORT_ID) ? 'tolvanebot' : 'direct'
    return { feed_type, direct_topic: reference('direct_topic', chat._id) }
  }
  return {
    feed_type: 'group',
    group_topic: reference('group_topic', chat._id),
    group: chat.group,
    cached_group_message_sender: chat.cached_sender,
  }
}

export type Reader = Pick<Member, 'id' | 'isAnonymous'> & { newlyUnread: number }

/**
 * Makes or moves up the rows of these people, in one statement however many they are. No two rows of a person
 * share a millisecond, since the app asks for the next page by the time of its last row.
 */
export async function writeRows(context: Context, chat: Chat, readers: readonly Reader[], time = new Date()) {
  const given = readers.map(({ id, isAnonymous, newlyUnread }) => ({
    id,
    own: storedFields({
      tolvane_user: reference('tolvane_user', id),
      a_user: isAnonymous ? reference('a_user', id) : undefined,
      cached_message_count: newlyUnread,
      is_archived: false,
    }),
  }))
  const column = identifier(chat.recordType)
  const unread = (row: string) => sql`(${identifier(row)}.fields->>'cached_message_count')::integer`
  const rows = await context.query<RowNote>(
    sql`
    insert into chat_feed (_id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields)
    select gen_random_uuid(), at, coalesce(taken + interval '1 millisecond', at), id, id, '[]',
      ${json(storedFields(whatRowsAreAbout(chat)))} || own
    from jsonb_to_recordset(${json(given)}) as reader (id text, own jsonb),
      (select ${time}::timestamptz as at) moment,
      lateral (select max(_updated_at) as taken from chat_feed
        where tolvane_user = id and _updated_at between at and at + interval '1 minute') others
    order by id
    on conflict (${column}, tolvane_user) do update set
      _updated_at = greatest(chat_feed._updated_at, excluded._updated_at),
      fields = chat_feed.fields || excluded.fields || jsonb_build_object(
        'cached_message_count', ${unread('chat_feed')} + ${unread('excluded')},
        'is_archived', chat_feed.is_archived and ${unread('excluded')} = 0)
    returning ${ROW_NOTE}`.prepared(),
  )
  if (chat.recordType === 'topic') {
    const inviters = readers.filter(({ id, isAnonymous }) => !isAnonymous && roleIn(chat, id) !== 'member')
    for (const { reader, hasLink } of rows) {
      if (!hasLink && inviters.some(({ id }) => id === reader)) await renewLink(context, chat, reader)
    }
  }
  return rowUpdates(rows)
}

/** Without this index, posting a listing would read the whole inbox of everybody whose alert finds it. */
export const listingRowIndex = "create index on chat_feed ((fields->'product'->>'$id'), tolvane_user)"

/** A condition on `chat_feed`: the row of a would-be buyer about a listing, be it a chat's or an alert's. */
export const isRowAbout = (buyerId: Sql, productId: string) =>
  sql`tolvane_user = ${buyerId} and chat_feed.fields->'product'->>'$id' = ${typed('product', productId)}
    and chat_feed.fields->'product_buyer' = chat_feed.fields->'tolvane_user'`

/** Makes the row by which an alert told the buyer of the listing the row of their chat, before its first message. */
export async function takeOverAlertRow({ query }: Context, topic: Topic) {
  await query(
    sql`update chat_feed set fields = fields || ${json(storedFields(whatRowsAreAbout(topic)))}
    where ${isRowAbout(sql`${typeless(topic.product_buyer.id)}`, topic.product.id)} and topic is null
      and not exists (select from chat_feed own where own.topic = ${topic._id} and own.tolvane_user = chat_feed.tolvane_user)`.prepared(),
  )
}

/** Gives the person's row a new invitation link; their former one stops working. */
export async function renewLink(context: Context, topic: Topic, personId: string): Promise<string> {
  const branch_path = await issueBranchPath(context, {
    shareId: topic.id,
    tolvane_chat: true,
    token: randomToken(24),
    invited_by: reference('tolvane_user', personId).id,
  })
  await context.query(sql`
    update chat_feed set fields = fields || ${json({ branch_path })}
    where topic = ${topic._id} and tolvane_user = ${personId}`)
  return branch_path
}

/** Ends the invitation links of these rows of `chat_feed`. Each row gets a new one with the next message. */
export async function dropLinks({ query }: Context, which: Sql) {
  await query(sql`
    with rows as (
      update chat_feed set fields = fields - 'branch_path'
      where ${which} and fields ? 'branch_path' and topic is not null returning topic, tolvane_user)
    delete from deep_link using rows
    where target = 'topic/' || topic and invited_by = 'tolvane_user/' || tolvane_user`)
}

const toInbox = (reader: string, payload: ChatFeedChannelPayload): Broadcast => ({
  kind: 'payload',
  channels: [chatFeedChannel(reader)],
  payload,
})

function rowUpdates(rows: readonly RowNote[]): Broadcast[] {
  const byReader = new Map<string, RowNote[]>()
  for (const row of rows) byReader.set(row.reader, [...(byReader.get(row.reader) ?? []), row])
  return [...byReader].flatMap(([reader, own]) => {
    if (own.length > MOST_SINGLE_UPDATES) return toInbox(reader, { action: 'action_chat_feed_reload' })
    return own.flatMap(({ id, active, selling }) => {
      const tell = (action: `action_chat_feed_${'update' | 'delete'}`, filters: ChatFeedFilter[]) =>
        toInbox(reader, { action, chat_feed_id: id, chat_feed_filter_types: filters })
      const filters = (['all', 'active', 'selling'] as const).filter(
        (it) => ({ all: true, active, selling })[it],
      )
      const update = tell('action_chat_feed_update', filters)
      return active ? update : [tell('action_chat_feed_delete', ['active']), update]
    })
  })
}

/** Tells the readers of the rows that meet a condition on `chat_feed` to fetch them anew. */
export async function publishRowsWhere(context: Context, condition: Sql) {
  const rows = await context.query<RowNote>(sql`select ${ROW_NOTE} from chat_feed where ${condition}`)
  await broadcast(context, ...rowUpdates(rows))
}

/** Refreshes the inbox rows of item chats after a change that posts no message. */
export const publishRows = (context: Context, topicIds: readonly string[]) =>
  publishRowsWhere(context, sql`topic = any(${topicIds.map((id) => typeless(id))})`)

/** Adds an inbox row for those of these people who have none of the chat yet. */
export async function addRows(context: Context, chat: Chat, personIds: readonly string[]) {
  const readers = await context.query<Reader>(sql`
    select _id as id, is_anonymous as "isAnonymous", 0 as "newlyUnread" from tolvane_user
    where _id = any(${personIds}) and not exists (
      select from chat_feed where ${identifier(chat.recordType)} = ${chat._id} and tolvane_user = tolvane_user._id)`)
  if (readers.length > 0) await broadcast(context, ...(await writeRows(context, chat, readers)))
}

const tellOfGone = (context: Context, rows: readonly { id: string; reader: string }[]) =>
  broadcast(
    context,
    ...rows.map(({ id, reader }) => toInbox(reader, { action: 'action_chat_feed_delete', chat_feed_id: id })),
  )

/** Shows a group's chat in the inboxes of its members, or takes it away. */
export async function publishShown(context: Context, groupTopicId: string, isShown: boolean) {
  const rows = sql`group_topic = ${groupTopicId}`
  if (isShown) return publishRowsWhere(context, rows)
  const hidden = sql`select _id as id, tolvane_user as reader from chat_feed where ${rows}`
  await tellOfGone(context, await context.query(hidden))
}

/** Drops the rows, and answers whose they were and what had not been read. */
export async function dropRowsWhere(context: Context, condition: Sql) {
  const gone = await context.query<{ id: string; reader: string; unread: number }>(sql`
    delete from chat_feed where ${condition}
    returning _id as id, tolvane_user as reader, (fields->>'cached_message_count')::integer as unread`)
  await tellOfGone(context, gone)
  return gone
}

export const dropRowsOfFormerMembers = (context: Context, topic: Topic) =>
  dropRowsWhere(context, sql`topic = ${topic._id} and tolvane_user not in (${memberIdsOf(topic)})`)

/** Takes the chat from the inboxes and the open pages of those who are no members any more. */
export async function closeToFormerMembers(context: Context, topic: Topic) {
  const former = await dropRowsOfFormerMembers(context, topic)
  for (const { reader } of former)
    await publishToPerson(context, reader, {
      action: 'action_user_removed_from_chat',
      topic_typed_id: topic.id,
    })
  // The links would lead them back in, perhaps under another name.
  if (former.length > 0) await dropLinks(context, sql`topic = ${topic._id}`)
}
