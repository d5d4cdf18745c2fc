import type { Access, Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { addressOf } from './emailAddresses'
import { demandPassword } from './passwords'
import { redeemCode } from './phoneCodes'

/**
 * How somebody without a token shows that an account is theirs. If it has a number, that decides: whoever once had the
 * unlocked phone in hand may have chosen the password.
 */
export type Proof = { kind: 'password' } | { kind: 'code'; receiver: string }

export async function proofOf(context: Context, personId: string): Promise<Proof> {
  const { username, email } = await context.records.require('priv_user', personId)
  if (username) return { kind: 'code', receiver: username }
  const passwords = await context.query(sql`select from password where person_id = ${personId}`)
  if (passwords.length > 0) return { kind: 'password' }
  const own = await addressOf(context, personId)
  const formerAddress = own?.address === email ? undefined : own?.address
  // What stands in the account, such as its name, proves nothing: a stranger may have chosen it for the address's owner.
  return { kind: 'code', receiver: formerAddress ?? personId }
}

export async function demandProof(call: Call<Access>, personId: string, proof: Proof, given: string) {
  if (proof.kind === 'password') return demandPassword(call, personId, given)
  return redeemCode(call, proof.receiver, given.trim())
}
