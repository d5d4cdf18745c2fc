import { adoptSearchAlerts } from '../alerts/adoption'
import { adoptBlocks, adoptChats, type Move } from '../chats/adoption'
import type { Context } from '../context'
import { adoptDeals } from '../deals/adoption'

/** What somebody began without an account goes on in it. */
export async function adoptAnonymous(context: Context, move: Move) {
  await adoptChats(context, move)
  await adoptBlocks(context, move)
  await adoptDeals(context, move)
  await adoptSearchAlerts(context, move)
}
