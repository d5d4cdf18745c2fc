import { z } from 'zod'
import type { MutualAidFunctions } from '../../contract/groups/mutualAid'
import { answerPost, deletePost, findPost, savePost } from '../social/mutualAid'
import { eachOptional, id, point, text } from './checks'
import type { Family } from './family'

const post = z.object({
  geo: point,
  ...eachOptional(['country_code', 'city'], text(200)),
  screenshot: text(200),
  screenshot_share: text(200),
  help_with_shopping: z.boolean(),
  help_with_mail: z.boolean(),
  help_with_chat: z.boolean(),
  help_with_supplies: z.boolean(),
  detailed_location: z.object(eachOptional(['postal_code', 'location', 'street'], text(500))),
})

export const mutualAidFunctions: Family<MutualAidFunctions> = {
  'tolvane:mutual_aid:submit_mutual_aid': {
    access: 'account',
    args: [post],
    run: async (call, given) => ({ mutual_aid: await savePost(call, call.caller.id, given) }),
  },
  'tolvane:mutual_aid:delete_mutual_aid': { access: 'account', args: [], run: deletePost },
  'tolvane:mutual_aid:query_mutual_aid_by_id': {
    access: 'token',
    repeatable: true,
    args: [id.nullable()],
    run: findPost,
  },
  'tolvane:mutual_aid:start_direct_topic': {
    access: 'account',
    args: [z.object({ mutual_aid_id: id })],
    run: (call, request) => answerPost(call, request.mutual_aid_id),
  },
}
