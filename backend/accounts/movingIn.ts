import type { Context } from '../context'
import { dropLink } from '../payPal/accounts'
import { endSessionsOf } from '../people/sessions'
import { addressOf, markAddressVerified, restoreAddress } from './emailAddresses'
import { removePassword } from './passwords'

/**
 * Gives an account to the owner of its e-mail address, who has just proved to be that. A stranger may have signed up
 * with the address before: their password, their sessions and the PayPal account that they have linked are removed.
 */
export async function moveIn(context: Context, personId: string) {
  const own = await addressOf(context, personId)
  await restoreAddress(context, personId)
  if (own?.isVerified) return
  await removePassword(context, personId)
  await endSessionsOf(context, personId)
  await dropLink(context, personId)
  await markAddressVerified(context, personId)
}
