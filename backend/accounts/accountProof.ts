import type { Access, Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { Refusal } from '../refusals'
import { demandPassword } from './passwords'
import { redeemCode } from './phoneCodes'

/** The address before the last change, while its mailbox is likely to be read. Its owner has been told of the change. */
export const readFormerAddress = ({ query }: Context, personId: string) =>
  query<{ address: string }>(sql`
    select address from former_address where person_id = ${personId} and created_at > now() - interval '30 days'`)

/** How somebody without a token shows that an account is theirs. One of the codes is enough. */
export type Proof = { kind: 'password' } | { kind: 'code'; receivers: string[] }

export async function proofOf(context: Context, personId: string): Promise<Proof> {
  const { username } = await context.records.require('priv_user', personId)
  const former = await readFormerAddress(context, personId)
  // Whoever once had the unlocked phone in hand may have chosen the password. And numbers change.
  if (username) return { kind: 'code', receivers: [username, ...former.map(({ address }) => address)] }
  const passwords = await context.query(sql`select from password where person_id = ${personId}`)
  if (passwords.length > 0) return { kind: 'password' }
  // What stands in the account, such as its name, proves nothing: a stranger may have chosen it for the address's owner.
  return { kind: 'code', receivers: [former[0]?.address ?? personId] }
}

export async function demandProof(call: Call<Access>, personId: string, proof: Proof, given: string) {
  if (proof.kind === 'password') return demandPassword(call, personId, given)
  const [last = personId, ...others] = proof.receivers.toReversed()
  for (const receiver of others) {
    const refusal = await redeemCode(call, receiver, given.trim()).catch((error) => error)
    if (!refusal) return
    if (!(refusal instanceof Refusal)) throw refusal
  }
  return redeemCode(call, last, given.trim())
}
