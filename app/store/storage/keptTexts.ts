import type { Thunk } from '../action'
import { inBackground } from '../inBackground'
import { storage } from './storage'

type Purpose =
  | 'improvement'
  | 'logoutEmail'
  | 'newGroup'
  | 'offer'
  | 'payPalOffer'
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

/** Once the back end has it. */
export const forgetText =
  (key: string): Thunk =>
  () =>
    inBackground(() => storage.clearChatboxTextWithTopicId(key))
