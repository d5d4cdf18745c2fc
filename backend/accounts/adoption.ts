import { adoptSearchAlerts } from '../alerts/adoption'
import type { Call } from '../api/call'
import { adoptBlocks, type Move } from '../chats/adoption'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { adoptDeals } from '../deals/adoption'
import { adoptInterest } from '../listings/adoption'
import { tellThePerson } from '../refusals'

/** Moves what somebody has done without an account into the account. */
export async function adoptAnonymous(context: Context, move: Move) {
  await adoptDeals(context, move)
  await adoptBlocks(context, move)
  await adoptInterest(context, move)
  await adoptSearchAlerts(context, move)
  await context.query(sql`update asset set owner_id = ${move.to} where owner_id = ${move.from}`)
}

/**
 * A visitor's call can arrive after the login, from another tab or because the login has overtaken it. What it has
 * written moves into the account too. Later nothing is written any more: whoever has used the device before may know
 * the visitor's token.
 */
export async function followLogin(call: Call) {
  const [login] = await call.query<{ to: string; isRecent: boolean }>(
    sql`select login.person_id as "to", login.created_at > now() - interval '2 minutes' as "isRecent" from session join session login on login.digest = session.followed_by
      where session.digest = ${call.caller.session} and pg_current_xact_id_if_assigned() is not null`.prepared(),
  )
  if (login && !login.isRecent)
    throw tellThePerson('You have logged in since. Please reload this page to go on.')
  if (login) await adoptAnonymous(call, { from: call.caller.id, to: login.to })
}
