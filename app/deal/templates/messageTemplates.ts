import type { MessageKey } from '../../i18n/translate'

export type MessageRole = 'buyer' | 'seller'

/** What analytics calls a message that was picked rather than typed. */
export const TEMPLATE_MESSAGE = 'template-message'

const EMOJIS = ['emoji_0', 'emoji_1', 'emoji_2', 'emoji_3', 'emoji_4', 'emoji_5'] as const

const NAMES = {
  buyer: [
    'hi',
    'love_this',
    'can_i_see_more_photos',
    'what_condition_is_this_in',
    'what_size_is_this',
    'what_s_your_best_offer',
    'where_can_you_meet_up',
    'thanks',
  ],
  seller: [
    'hi',
    'thanks',
    'that_s_very_kind',
    'would_you_like_more_info',
    'can_send_more_photos_if_that_helps',
    'when_can_you_pick_it_up',
    'where_can_you_meet_up',
    'hope_you_love_it_as_much_as_we_do',
  ],
} as const

/** The ready messages of one side of a deal, in the order in which they are offered. */
export const templatesOf = (role: MessageRole): MessageKey[] =>
  [...NAMES[role], ...EMOJIS].map((name) => `template.message.${name}` as const)
