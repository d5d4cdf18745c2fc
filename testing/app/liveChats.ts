import { expect, onTestFinished } from 'vitest'
import { getMessageItems } from '../../app/data/records/messageSync'
import {
  type ChatFeedStatus,
  getChatFeedItemArray,
  getDetailedUnreadCount,
} from '../../app/deal/inbox/chatFeed'
import { watchChats } from '../../app/shell/watchers/chats'
import { watchOwnChannel } from '../../app/shell/watchers/ownChannel'
import { type RootState, store } from '../../app/store/currentStore'
import { getEntity } from '../../app/store/entities/entitySelectors'
import type { ChatRecordType } from '../../contract/deals/chatRecords'
import type { TypedId } from '../../contract/values'
import type { ChatFeedFilter } from '../../contract/wire/channels'
import type { Person } from '../people'
import { startAppWithSession } from './appSession'

/** The app of a person once their inbox is loaded and their channels are heard. */
export async function startAppWithChats(person: Person) {
  const app = await startAppWithSession({ as: person })
  for (const watch of [watchOwnChannel, watchChats]) onTestFinished(watch(app.store))
  await expect.poll(() => getDetailedUnreadCount(app.getState()).provisional).toBe(false)
  await app.listening()
  return app
}

/** The texts of a chat as its page lists them, oldest first; one that has failed ends in "!". */
export const shownIn = (chatTypedId: TypedId<ChatRecordType>, state: RootState = store.getState()) =>
  getMessageItems(state, chatTypedId)
    .map(({ id }) => getEntity(state, 'message', id))
    .map((message) => `${message?.content}${message?.hasError ? '!' : ''}`)
    .reverse()

/** The typed ids of the item chats in a list of the inbox, from the top. */
export const chatsListed = (filter: ChatFeedFilter = 'all', status: ChatFeedStatus = 'active') =>
  getChatFeedItemArray(store.getState(), filter, status, 'local').map(
    ({ id }) => getEntity(store.getState(), 'chat_feed', id)?.topic?.id,
  )
