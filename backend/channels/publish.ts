import { typeless } from '../../contract/values'
import {
  type ChatFeedChannelPayload,
  chatFeedChannel,
  type UserChannelPayload,
} from '../../contract/wire/channels'
import type { Context } from '../context'
import { present } from '../records/present'
import { broadcast } from './broadcast'

/** Publishes on the person's own channel when the transaction commits. */
export async function publishToPerson(context: Context, personId: string, payload: UserChannelPayload) {
  const account = await context.records.get('priv_user', personId)
  if (!account) return
  await broadcast(context, {
    kind: 'payload',
    channels: account.is_anonymous ? [account.pubsub_channel, account._id] : [account.pubsub_channel],
    payload: await present(context, account._id, payload),
    // An anonymous person's channel is a plain id, to which anybody may listen for presence.
    onlyFor: [account._id],
  })
}

export const publishToInbox = (context: Context, personId: string, payload: ChatFeedChannelPayload) =>
  broadcast(context, { kind: 'payload', channels: [chatFeedChannel(typeless(personId))], payload })
