import { z } from 'zod'
import type { OwnRecords } from '../../contract/account'
import { publishToPerson } from '../channels/publish'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { canSendMail } from '../notices/outbox'
import { ownRecords } from '../people/people'
import { tellThePerson } from '../refusals'
import { endLinksOf, mailLink } from './accountLinks'
import { logsInByEmailOnly } from './loginChannels'
import { removePassword } from './passwords'

export const typedAddress = z.string().trim().max(254)

export const emailAddress = typedAddress.regex(z.regexes.html5Email, 'Expected an e-mail address')

/** Addresses are kept as typed and compared without case. */
export async function holderOfAddress(context: Context, address: string): Promise<OwnRecords | undefined> {
  if (!address) return undefined
  const account = await context.records.findOne('priv_user', sql`lower(email) = lower(${address})`)
  return account && ownRecords(context, account._id)
}

/**
 * Whether the account is theirs who can read its mail. An address that was merely typed into an account with
 * another way in may be a typing error, or bait for its real owner.
 */
export const belongsToItsAddress = ({ tolvane_user, priv_user }: OwnRecords) =>
  tolvane_user.email_verified || logsInByEmailOnly(priv_user)

async function setVerified({ records, settings }: Context, personId: string, email_verified: boolean) {
  const account = await records.require('priv_user', personId)
  const isGateClosed = !!settings.demandVerifiedEmail && !!account.email && !email_verified
  return {
    tolvane_user: await records.update({ recordType: 'tolvane_user', _id: personId }, { email_verified }),
    priv_user: await records.update(account, { should_blocked_for_not_email_verified: isGateClosed }),
  }
}

/** Gives the account an address that has yet to be verified, or with the empty text none. */
export async function setAddress(context: Context, personId: string, email: string) {
  await context.records.update({ recordType: 'priv_user', _id: personId }, { email })
  await setVerified(context, personId, false)
  // What was mailed to the old address must not open the account any more.
  await endLinksOf(context, personId)
  if (!email) await removePassword(context, personId)
  else if (canSendMail(context)) await mailLink(context, personId, 'verify-email', email)
}

/** The person's own change of address. */
export async function changeAddress(context: Context, personId: string, email: string) {
  const account = await context.records.require('priv_user', personId)
  if (email.toLowerCase() === (account.email ?? '').toLowerCase()) return
  if (!email && logsInByEmailOnly(account))
    throw tellThePerson('You log in with your e-mail address, so it cannot be removed.')
  if (await holderOfAddress(context, email))
    throw tellThePerson('This e-mail address belongs to another account.')
  await setAddress(context, personId, email)
}

export async function markAddressVerified(context: Context, personId: string) {
  if ((await context.records.require('tolvane_user', personId)).email_verified) return
  const own = await setVerified(context, personId, true)
  await publishToPerson(context, personId, { action: 'action_user_email_verified', ...own })
}
