import type { RecordOf } from '../../../contract/records'
import { type MaybeTypedId, sameIds, type TypedId, typed } from '../../../contract/values'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import {
  getChatFeedTypedIdByChatTypedId,
  getDirectTopicByCompositeKey,
  getEntity,
} from '../../store/entities/entitySelectors'

type Person = RecordOf<'tolvane_user'>

/** A direct chat is named by its id or, since it may not exist yet, by the other person. */
export interface DirectChatName {
  directTopicTypedId?: TypedId<'direct_topic'>
  them?: Person
}

export function otherSideOf(
  chat: RecordOf<'direct_topic'>,
  myTypedId: MaybeTypedId<'tolvane_user'>,
): TypedId<'tolvane_user'> | null {
  const sides = [chat.left_tolvane_user, chat.right_tolvane_user, chat.a_user]
  return typed('tolvane_user', sides.find((side) => side && !sameIds(side.id, myTypedId))?.id)
}

export function getDirectChat(state: RootState, { directTopicTypedId, them }: DirectChatName) {
  const myTypedId = getMyTypedId(state)
  const chat = directTopicTypedId
    ? getEntity(state, 'direct_topic', directTopicTypedId)
    : getDirectTopicByCompositeKey(state, {
        firstTolvaneUserTypedId: myTypedId,
        secondTolvaneUserTypedId: them?.id,
      })
  const row = getEntity(state, 'chat_feed', getChatFeedTypedIdByChatTypedId(state, chat?.id))
  return {
    chat,
    other: getEntity(state, 'tolvane_user', chat ? otherSideOf(chat, myTypedId) : them?.id) ?? them ?? null,
    // A person without an account can write to nobody but support.
    isSupport: row?.feed_type === 'tolvanebot' || Boolean(chat?.a_user),
  }
}
