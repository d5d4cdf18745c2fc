import type { z } from 'zod'
import type { RecordOf } from '../../contract/records'
import type { Call } from '../api/call'
import { writeAsSupport } from '../chats/directChats'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { forgetLink, payeesOfUnsent } from '../payPal/accounts'
import { endSessionsOf } from '../people/sessions'
import { endLinksOf } from './accountLinks'
import { addressOf, setAddress } from './emailAddresses'
import { closeSideDoors } from './loginChannels'
import { demandPassword, hashAnother, type passwordChange, removePassword, setPassword } from './passwords'

/** Leaves nobody who was in the account a way to stay there, or to be paid for what it sells. */
export async function throwOut(context: Context, personId: string, { except }: { except?: string } = {}) {
  await endSessionsOf(context, personId, { except })
  await closeSideDoors(context, personId)
  await forgetLink(context, personId)
}

/** The person is using the app. A mail could go to the one who is to be kept out. */
const IN_APP = { isSilent: true }

async function newsOfPayees(context: Context, personId: string) {
  const payees = await payeesOfUnsent(context, personId)
  return payees.length > 0
    ? `Money for what you have yet to hand over or to send still goes to the PayPal account ${payees.join(', ')}. If that is not yours, cancel those deals, and hand nothing over.`
    : ''
}

/** What is paid already stays with its deal. */
export async function unlinkAccount(call: Call) {
  const { id } = call.caller
  const priv_user = await forgetLink(call, id)
  const news = await newsOfPayees(call, id)
  if (news) await writeAsSupport(call, id, `You have removed your PayPal account. ${news}`, IN_APP)
  return { priv_user }
}

/** Tells the person in the app what `throwOut` has ended, and what it could not. */
export async function tellOfThrowOut(context: Context, personId: string, reason: string) {
  const money = await newsOfPayees(context, personId)
  const ended =
    'In case somebody else was in this account, we have logged out all other devices, ended logins by Google, Facebook and ' +
    'Apple, and unlinked PayPal. If you sell by PayPal, please link your account again.'
  await writeAsSupport(context, personId, [reason, ended, money].filter(Boolean).join(' '), IN_APP)
}

export async function changePassword(call: Call<'account'>, change: z.infer<typeof passwordChange>) {
  const { id, session } = call.caller
  await demandPassword(call, id, change.old_password)
  await setPassword(call, id, await hashAnother(call, id, change.new_password))
  const { paypal_merchant_id } = await call.records.require('priv_user', id)
  await throwOut(call, id, { except: session })
  if (paypal_merchant_id) await tellOfThrowOut(call, id, 'You have changed your password.')
  if ((await addressOf(call, id))?.isFormer)
    await writeAsSupport(
      call,
      id,
      'The e-mail address of this account was changed this week. If that was not you, a new password is not enough: please ' +
        'log out, choose "Forgot password" and give your former address.',
      IN_APP,
    )
}

/**
 * Leaves nobody else in the account to whoever pauses it and at once comes back by number, as the news about a thief asks
 * them to do. After a longer pause people find everything as it was.
 */
export async function takeBackByNumber(context: Context, account: RecordOf<'priv_user'>) {
  const { _id, email, deactivated_at, paypal_merchant_id, login_channels } = account
  if (!deactivated_at || deactivated_at.getTime() < Date.now() - 3_600_000) return
  await context.records.update(account, {}, { remove: ['deactivated_at'] })
  await removePassword(context, _id)
  await throwOut(context, _id)
  await endLinksOf(context, _id)
  // Whoever had the phone in hand may have confirmed an address of their own.
  const address = (await addressOf(context, _id))?.address ?? email
  await context.query(sql`delete from former_address where person_id = ${_id}`)
  if (address) await setAddress(context, _id, address)
  if (!address && !paypal_merchant_id && login_channels.length < 2) return
  const byMail = address
    ? `, so a password has ended, and ${address} has to be confirmed anew by the link that we have mailed to it`
    : ''
  await tellOfThrowOut(context, _id, `You have come back within an hour of pausing${byMail}.`)
}
