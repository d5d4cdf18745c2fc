import type { Thunk } from '../action'
import { inBackground } from '../inBackground'
import { storage } from './storage'

type Purpose =
  | 'improvement'
  | 'logoutEmail'
  | 'newGroup'
  | 'offer'
  | 'payPalVisit'
  | 'profile'
  | 'rating'
  | 'removal'
  | 'report'
  | 'signUp'
  | 'survey'
  | 'volunteering'

/** Names a text for `KeptText`, by what it is and whom or what it is about. A message goes by its chat's id. */
export const textKey = (purpose: Purpose, ...about: (string | null | undefined)[]) =>
  [purpose, ...about].join(':')

/** Texts that somebody is writing, by their `textKey` or chat. The storage calls them all texts of a chat's input bar. */
export const keptTexts = {
  all: storage.getChatboxTextMap,
  get: storage.getChatboxTextWithTopicId,
  /** An empty text is forgotten. */
  keep: storage.setChatboxTextWithTopicId,
}

/** To be called once the back end has the text. */
export const forgetText =
  (key: string): Thunk =>
  () =>
    inBackground(() => storage.clearChatboxTextWithTopicId(key))
