import { emailAddress, freeAddress, setAddress } from '../accounts/emailAddresses'
import { hashPassword } from '../accounts/passwordHash'
import { setPassword } from '../accounts/passwords'
import type { Context, Services } from '../context'
import { sql } from '../database/sql'
import { endSessionsOf } from '../people/sessions'
import { randomToken } from '../secrets'
import { SUPPORT_ID } from '../seed/basics'

/**
 * Ends every way into the account of support. Whoever could log in may have added some: another address, a provider.
 */
async function shutOut(context: Context) {
  const { query, records } = context
  await query(sql`delete from former_address where person_id = ${SUPPORT_ID}`)
  await query(sql`delete from social_identity where person_id = ${SUPPORT_ID}`)
  await records.update({ recordType: 'priv_user', _id: SUPPORT_ID }, { login_channels: [] })
  await setAddress(context, SUPPORT_ID, '')
  await endSessionsOf(context, SUPPORT_ID)
}

/** Lets somebody log in to the app as support, in the place of whoever could before. Returns the password. */
export async function openSupport({ transaction }: Services, given: string): Promise<string> {
  const { data: address } = emailAddress.safeParse(given)
  if (!address) throw new Error(`"${given}" is no e-mail address.`)
  const password = randomToken(12)
  const hash = await hashPassword(password)
  await transaction(async (context) => {
    await shutOut(context)
    const owner = await freeAddress(context, address)
    if (owner?.isVerified) throw new Error('This address belongs to another account.')
    // Anybody can sign up under an address that is not theirs.
    if (owner) await setAddress(context, owner.personId, '')
    await setAddress(context, SUPPORT_ID, address)
    await setPassword(context, SUPPORT_ID, hash)
  })
  return password
}

export const closeSupport = ({ transaction }: Services) => transaction(shutOut)
