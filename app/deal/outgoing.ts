import type { Message, MessageData } from '../../contract/deals/chatRecords'
import type { MessageType } from '../../contract/deals/messageTypes'
import { makeRecord, type RecordOf } from '../../contract/records'
import { type Asset, type MaybeTypedId, reference } from '../../contract/values'
import type { SenderGeo } from '../../contract/wire/arguments'
import { uuid } from '../../device/core/ids'
import { updatePrivUser } from '../account/me/ownRecords'
import type { Thunk } from '../store/action'
import type { RootState } from '../store/currentStore'
import { getMyTypelessId } from '../store/currentUser'
import { inBackground } from '../store/inBackground'

export interface LocalMessage {
  senderTypedId: MaybeTypedId<'tolvane_user'>
  aUserSenderTypedId?: MaybeTypedId<'a_user'>
  content: string
  type: MessageType
  image?: { type: Message['image_type']; asset: Asset; width?: number; height?: number }
  messageData?: MessageData
}

/** A message that shows before the back end has it; the back end keeps its own copy under the same id. */
export function createLocalMessage(message: LocalMessage): RecordOf<'message'> {
  const { senderTypedId, aUserSenderTypedId, content, type, image, messageData } = message
  return makeRecord('message', uuid(), {
    content,
    type,
    ...(aUserSenderTypedId
      ? { a_user_sender: reference('a_user', aUserSenderTypedId) }
      : senderTypedId && { sender: reference('tolvane_user', senderTypedId) }),
    ...(image && {
      image_type: image.type,
      image: image.asset,
      image_width: image.width,
      image_height: image.height,
    }),
    ...(messageData && { message_data: messageData }),
  })
}

export function senderGeoArgs({ geolocation: { lastKnownGeolocation: at, source } }: RootState): SenderGeo {
  return at ? { sender_geo: { lat: at.lat, lng: at.lng }, sender_shared_location: source === 'device' } : {}
}

/** A reply that was under way during a login or logout does not bring the earlier person back. */
export const applyPrivUserFromReply =
  ({ priv_user: privUserRecord }: { priv_user?: RecordOf<'priv_user'> | null }): Thunk =>
  (dispatch, getState) => {
    if (privUserRecord?._id !== getMyTypelessId(getState())) return
    inBackground(() => dispatch(updatePrivUser({ privUserRecord, isLoadedFromRemote: true })))
  }
