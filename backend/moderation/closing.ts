import { typeless } from '../../contract/values'
import { withholdClosed } from '../assets/withheldAssets'
import { publishShown } from '../chats/inboxRows'
import { settleTeamRows } from '../chats/teams'
import type { Context } from '../context'
import { changeListing, isRemoved, isSold, type Listing } from '../deals/Deal'
import { closeOtherChats, reopenOtherChats } from '../deals/listingChats'
import { findChat, type Group } from '../groups/access'
import { teamListingsOf } from '../groups/membership'
import { tellMembers } from '../groups/news'
import { recountDeals } from '../people/counters'
import { recordAtLink } from './linked'

/** Agreed deals run on. What the owner had set stays, so that the listing comes back as it was. */
async function closeListing(context: Context, before: Listing, isClosed: boolean) {
  context.afterCommit(withholdClosed)
  if (before.is_shutdown === isClosed) return
  const ownerId = typeless(before.owner.id)
  const owner = await context.records.require('priv_user', ownerId)
  if (owner.active_state === 'closed') throw new Error('The account of its owner is closed for good.')
  const listing = await changeListing(context, before, { is_shutdown: isClosed })
  if (isClosed && !before.disabled && !isSold(before))
    await closeOtherChats({ context, listing }, 'state_product_removed', { type: 'system:item_removed' })
  if (!isRemoved(listing) && !isSold(listing)) await reopenOtherChats({ context, listing })
  await recountDeals(context, [ownerId])
}

async function closeGroup(context: Context, before: Group, isClosed: boolean) {
  await tellMembers(context, await context.records.update(before, { disabled: isClosed }), { of: 'details' })
  const chat = await findChat(context, before)
  if (chat) await publishShown(context, chat._id, !isClosed)
  await settleTeamRows(context, await teamListingsOf(context, before))
}

/** Takes down a listing, a group or an offer of help, or puts it back. Returns what it was. */
export async function closeAtLink(context: Context, link: string, isClosed: boolean): Promise<string> {
  const record = await recordAtLink(context, link, ['product', 'group', 'mutual_aid'])
  if (record.recordType === 'mutual_aid') {
    await context.records.update(record, { disabled: isClosed })
    const { display_full_name } = await context.records.require('tolvane_user', record.owner.id)
    return `The offer of help of ${display_full_name}`
  }
  if (record.recordType === 'group') await closeGroup(context, record, isClosed)
  else await closeListing(context, record, isClosed)
  return `The ${record.recordType === 'group' ? 'group' : 'listing'} "${record.name}"`
}
