import type { MutualAidInput } from '../../contract/groups/mutualAid'
import type { RecordOf } from '../../contract/records'
import { geoPoint, reference, typeless } from '../../contract/values'
import type { Call } from '../api/call'
import { requireAsset } from '../assets/assets'
import { openChatWithHelper } from '../chats/directChats'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { issueBranchPath } from '../links/links'
import { notFound, tellThePerson } from '../refusals'
import { isListedFor, isOfferOf } from './visibility'

const ownedBy = (personId: string) => ({ owner: reference('tolvane_user', personId) })

/** A person has one post. It keeps its id and its link through every change, since both may have been shared. */
export async function savePost(
  context: Context,
  authorId: string,
  { geo, screenshot, screenshot_share, detailed_location, country_code, city, ...help }: MutualAidInput,
  id?: string,
): Promise<RecordOf<'mutual_aid'>> {
  const { records } = context
  const { street, location, postal_code } = detailed_location
  const place = { country_code, city, street, location, postal_code }
  const fields = {
    ...help,
    ...place,
    geo: geoPoint(geo),
    screenshot: await requireAsset(context, screenshot, 'image', authorId),
    screenshot_share: await requireAsset(context, screenshot_share, 'image', authorId),
  }
  const existing = await records.findOne('mutual_aid', ownedBy(authorId))
  if (existing?.disabled)
    throw tellThePerson('Your offer of help was taken down. If you think that is wrong, please contact us.')
  if (existing) {
    const unknown = (Object.keys(place) as (keyof typeof place)[]).filter((part) => place[part] === undefined)
    return records.update(existing, fields, { remove: unknown })
  }
  const post = await records.insert('mutual_aid', { ...fields, ...ownedBy(authorId) }, { id })
  const branch_path = await issueBranchPath(context, { shareId: post.id, tolvane_mutual_aid: true })
  return records.update(post, { branch_path })
}

export async function deletePost({ records, caller }: Call) {
  await records.deleteWhere('mutual_aid', isOfferOf(caller.id))
}

/**
 * The offer with this id or, without one, the caller's own. That of somebody who is away, or across a block, is not
 * found.
 */
export function findPost({ records, caller }: Call, id: string | null) {
  if (!id) return records.findOne('mutual_aid', isOfferOf(caller.id))
  return records.findOne(
    'mutual_aid',
    sql`_id = ${id} and fields->'disabled' is distinct from 'true'
      and (owner = ${caller.id} or ${isListedFor(caller.id, sql`mutual_aid.owner`)})`,
  )
}

export async function answerPost(call: Call, id: string) {
  const post = await call.records.get('mutual_aid', id)
  if (!post || post.disabled) throw notFound()
  return openChatWithHelper(call, typeless(post.owner.id))
}
