import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { OutgoingMessage, SentMessage } from '../../../contract/deals/chats'
import type { ImageType } from '../../../contract/deals/messageTypes'
import {
  asset,
  type MaybeId,
  type MaybeTypedId,
  NO_ID,
  reference,
  type TypedId,
  typeless,
} from '../../../contract/values'
import type { NamedRefusal } from '../../../contract/wire/errors'
import { deviceState } from '../../../device/core/facility'
import { ignore, queue } from '../../../device/core/settling'
import { blockUserIfNotEmailVerified } from '../../account/gates/emailGate'
import { type Asker, currentAsker } from '../../data/cache/asker'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import * as server from '../../data/functions/chatFunctions'
import { getIsMessageListed, getMessageItems } from '../../data/records/messageSync'
import { uploadAssetAction } from '../../data/road/backendActions'
import { errorMessageOf } from '../../data/road/requestFailure'
import { incrementMessageSentCount } from '../../prompts/rateCounters'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getMyTypedId, selectUserType } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { getEntity, recordTypeOf } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import type { TrackingAttributes } from '../../store/tracking/eventTracking'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { applyPrivUserFromReply, createLocalMessage, senderGeoArgs } from '../outgoing'
import { hasArrived, type Message } from './chain'
import { onReceiveMessage } from './receipt'

export type ChatType = 'itemchat' | 'groupchat' | 'directchat'

interface ChatIds {
  chatTypedId?: MaybeTypedId<ChatRecordType>
  /** The id of a chat until the back end has made it. */
  tempChatTypedId?: MaybeTypedId<ChatRecordType>
}

export interface SendTarget extends ChatIds {
  chatType: ChatType
  /** Typeless ids: the first three for an item chat, the last for a direct chat. */
  extraLambdaArgs?: Partial<Record<'product_id' | 'buyer_id' | 'owner_id' | 'recipient_id', MaybeId>>
  etInstruction?: { eventName?: Parameters<typeof tagEvent>[0]; attributes?: TrackingAttributes }
}

export interface PickedImage {
  uri: string
  size: number
  imageType: ImageType
  width: number
  height: number
}

type Content = Omit<OutgoingMessage<string>, 'message_type'>

const groupTypeOf = (hasImage: unknown) => (hasImage ? 'group_image' : 'group_normal')

const CHAT_TYPES = {
  itemchat: {
    messageType: () => 'normal' as const,
    send: (content, { chatTypedId, extraLambdaArgs: ids }) =>
      server.itemChatSendMessage({
        ...content,
        message_type: 'normal',
        topic_id: typeless(chatTypedId) ?? undefined,
        product_id: ids?.product_id ?? '',
        buyer_id: ids?.buyer_id ?? '',
        owner_id: ids?.owner_id ?? '',
      }),
  },
  groupchat: {
    messageType: groupTypeOf,
    send: (content, { chatTypedId }) =>
      server.groupChatSendMessage({
        ...content,
        message_type: groupTypeOf(content.image_name),
        group_topic_id: typeless(chatTypedId) ?? '',
      }),
  },
  directchat: {
    messageType: () => 'direct:normal' as const,
    send: (content, { extraLambdaArgs: ids }) =>
      server.directChatSendMessage({
        ...content,
        message_type: 'direct:normal',
        recipient_id: ids?.recipient_id ?? '',
      }),
  },
} satisfies Record<
  ChatType,
  {
    messageType(hasImage: boolean): string
    send(content: Content, target: SendTarget): AsyncThunk<SentMessage>
  }
>

/** After one of these refusals it would be of no use to send the message again. */
const LASTING_REFUSALS: readonly (string | undefined)[] = [
  'sender_blocked_recipient',
  'sender_is_blocked_by_recipient',
  'nobody_can_dm_recipient',
  'recipient_does_not_follow_sender',
] satisfies NamedRefusal[]

const IMAGE_NAME = 'message_image.jpg'

const list = ({ chatTypedId, tempChatTypedId }: ChatIds, message: Message) =>
  action(ActionTypes.MESSAGE_SYNC_ADD_MESSAGES, {
    chatTypedId: chatTypedId || tempChatTypedId,
    messages: [message],
  })

/** Removes a message from whichever list has it: the chat may have got its real id since the message was written. */
const unlist =
  (id: TypedId<'message'>): Thunk =>
  (dispatch, getState) => {
    for (const chatTypedId of Object.keys(getState().messageSync.chatsById) as TypedId<ChatRecordType>[]) {
      if (getIsMessageListed(getState(), chatTypedId, id))
        dispatch(action(ActionTypes.MESSAGE_SYNC_REMOVE_MESSAGE, { chatTypedId, message: { id } }))
    }
  }

function failedCopy(message: Message, { chatTypedId, tempChatTypedId }: ChatIds): Message {
  const chat = chatTypedId || tempChatTypedId || NO_ID
  const chatType = recordTypeOf(chat)
  return { ...message, hasError: true, [chatType]: reference(chatType, chat) }
}

const markFailed =
  (message: Message, target: SendTarget, writer: Asker): Thunk =>
  (dispatch, getState) => {
    // The message has arrived; only the answer was lost.
    if (hasArrived(getEntity(getState(), 'message', message.id))) return
    const failed = failedCopy(message, target)
    dispatch(updateEntities([failed], { unconditional: true }))
    writer.keep([failed])
  }

/**
 * Stores the message as a failed one, in case the app ends before an answer comes. The copy is dated earlier than the
 * shown message, so that it cannot replace that.
 */
function keepUntilSent(message: Message, target: SendTarget, writer: Asker): void {
  const updatedAt = new Date(message.updatedAt.getTime() - 1)
  writer.keep([{ ...failedCopy(message, target), updatedAt }])
}

const sendQueuedMessage =
  (message: Message, target: SendTarget, writer: Asker): AsyncThunk =>
  async (dispatch, getState) => {
    // The message would go out under the name of whoever has logged in since.
    if (writer.hasLeft()) return dispatch(markFailed(message, target, writer))
    const { eventName, attributes } = target.etInstruction ?? {}
    const { image, image_type, image_width, image_height } = message
    const content = {
      message_id: message._id,
      sender_id: typeless(message.sender?.id),
      a_user_sender_id: typeless(message.a_user_sender?.id),
      content: message.content ?? '',
      ...(image && { image_name: image.name, image_type, image_width, image_height }),
      ...senderGeoArgs(getState()),
    }
    try {
      const sending = dispatch(CHAT_TYPES[target.chatType].send(content, target))
      // The event is reported only now, or the message would have to wait for that report.
      if (eventName) dispatch(tagEvent(eventName, attributes))
      const reply = await sending
      if (writer.hasLeft()) return
      dispatch(list(target, reply.message_record))
      dispatch(updateEntities([reply.chat_feed, reply.product]))
      dispatch(onReceiveMessage({ messageRecord: reply.message_record }))
      dispatch(applyPrivUserFromReply(reply))
    } catch (failure) {
      if (!LASTING_REFUSALS.includes(errorMessageOf(failure)))
        return dispatch(markFailed(message, target, writer))
      await dispatch(removeMessage({ messageTypedId: message.id }))
      throw failure
    }
  }

/** One message of the whole app is under way at a time, so they arrive in the order in which they were written. */
const messageSendQueue = deviceState(queue)

const enqueueMessage =
  (message: Message, target: SendTarget, writer = currentAsker()): AsyncThunk =>
  (dispatch) => {
    keepUntilSent(message, target, writer)
    return messageSendQueue()(() => dispatch(sendQueuedMessage(message, target, writer)))
  }

function imageOf({ uri, size, imageType, width, height }: PickedImage) {
  const file = { url: uri, name: IMAGE_NAME, type: 'image/jpeg', size }
  return {
    type: imageType,
    width,
    height,
    asset: asset({ name: IMAGE_NAME, url: '', contentType: file.type, file }),
  }
}

const withUploadedImage =
  (message: Message): AsyncThunk<Message> =>
  async (dispatch) => {
    if (!message.image) return message
    try {
      return { ...message, image: await dispatch(uploadAssetAction(message.image)) }
    } catch (failure) {
      dispatch(unlist(message.id))
      throw failure
    }
  }

/**
 * Shows the message at once and sends it in its turn; one that cannot be sent is marked. Fails when its picture
 * cannot be uploaded, and for a block or the recipient's choice of who may write, with the refusal's name as the
 * error's message.
 */
export const sendMessage =
  ({ text = '', image, ...target }: SendTarget & { text?: string; image?: PickedImage | null }): AsyncThunk =>
  async (dispatch, getState) => {
    if (dispatch(blockUserIfNotEmailVerified())) return
    inBackground(() => dispatch(incrementMessageSentCount()))
    const writer = currentAsker()
    const attributes = { ...target.etInstruction?.attributes, message_user_type: selectUserType(getState()) }
    const local = createLocalMessage({
      senderTypedId: getMyTypedId(getState()),
      content: text,
      type: CHAT_TYPES[target.chatType].messageType(!!image),
      image: image ? imageOf(image) : undefined,
    })
    // A clock that lags must not put the message above those that it follows.
    const [newest] = getMessageItems(getState(), target.chatTypedId || target.tempChatTypedId)
    const shown = {
      ...local,
      createdAt: new Date(Math.max(local.createdAt.getTime(), (newest?.sortKey ?? 0) + 1)),
    }
    dispatch(updateEntities([shown]))
    dispatch(list(target, shown))
    const message = image ? await dispatch(withUploadedImage(shown)) : shown
    await dispatch(
      enqueueMessage(message, { ...target, etInstruction: { ...target.etInstruction, attributes } }, writer),
    )
  }

export const resendMessage =
  ({ messageTypedId, ...target }: SendTarget & { messageTypedId: TypedId<'message'> }): AsyncThunk =>
  async (dispatch, getState) => {
    if (dispatch(blockUserIfNotEmailVerified())) return
    const message = getEntity(getState(), 'message', messageTypedId)
    if (message) await dispatch(enqueueMessage(message, target))
  }

/** Takes away a message that could not be sent. */
export const removeMessage =
  ({ messageTypedId }: ChatIds & { messageTypedId: TypedId<'message'> }): AsyncThunk =>
  async (dispatch) => {
    dispatch(unlist(messageTypedId))
    await LocalDatabase.deleteSkygearRecord({ recordType: 'message', _id: typeless(messageTypedId) }).catch(
      ignore,
    )
  }

export const migrateMessages = (ids: {
  fromChatTypedId: MaybeTypedId<ChatRecordType>
  toChatTypedId: MaybeTypedId<ChatRecordType>
}) => action(ActionTypes.MESSAGE_SYNC_MERGE_MESSAGES, ids)
