import {
  type ChatFeedChannelPayload,
  chatFeedChannel,
  type GroupTopicPayload,
  type UserChannelPayload,
} from '../../contract/channels'
import type { RecordOf } from '../../contract/records'
import { typeless } from '../../contract/values'
import type { Context } from '../context'
import { present } from '../records/present'
import { broadcast } from './broadcast'

/** On the person's own channel. Like everything published, it leaves with the commit. */
export async function publishToPerson(context: Context, personId: string, payload: UserChannelPayload) {
  const account = await context.records.get('priv_user', personId)
  if (!account) return
  await broadcast(context, {
    kind: 'payload',
    channels: account.is_anonymous ? [account.pubsub_channel, account._id] : [account.pubsub_channel],
    payload: await present(context, account._id, payload),
    // Anybody may listen to a plain id, for presence.
    onlyFor: [account._id],
  })
}

export const publishToInbox = (context: Context, personId: string, payload: ChatFeedChannelPayload) =>
  broadcast(context, { kind: 'payload', channels: [chatFeedChannel(typeless(personId))], payload })

/** To those who are members now: a subscription may be older than a removal. */
export async function publishToGroup(
  context: Context,
  chat: RecordOf<'group_topic'>,
  payload: GroupTopicPayload,
) {
  const members = await context.records.find('group_tolvane_user', { group: chat.group })
  await broadcast(context, {
    kind: 'payload',
    channels: [chat.id],
    payload: await present(context, undefined, payload),
    onlyFor: members.map(({ tolvane_user }) => typeless(tolvane_user.id)),
  })
}
