import { randomInt } from 'node:crypto'
import { CODE_LENGTH } from '../../contract/people/account'
import { ALLOWANCES, demandAllowance, spendAllowance, spendIfLeft } from '../api/allowances'
import type { Access, Call } from '../api/call'
import { writeAsSupport } from '../chats/directChats'
import { sql } from '../database/sql'
import { CODE_LIFE, CODE_WORKS } from '../notices/delivery'
import { sendMail, sendSms } from '../notices/outbox'
import { tellThePerson, wrongCredentials } from '../refusals'
import { digestOf, randomToken } from '../secrets'
import { findLane, noteLogin } from './knownNetworks'

const TRIES_PER_CODE = 5

const codeDigest = (rowId: string, code: string) => digestOf(`${rowId} ${code}`)

/**
 * Who asks for codes of this number, or enters one:
 * - `lane`: the network, if the number has logged in from there before. Strangers have the empty one together, and in
 *   each lane one code works at a time.
 * - `origin`: the lane or, for a stranger, the network. Only from there can the tries of its code be used up.
 * - `pot` and `payer`: the allowance that pays for the codes, and for whom it counts.
 */
async function askerOf(context: Call<Access>, number: string) {
  const { records, network } = context
  const lane = await findLane(context, number, network)
  if (lane)
    return { lane, origin: lane, pot: 'codesOfKnown', payer: network, sms: 'codeInKnownNetwork' } as const
  const stranger = { lane, origin: `at ${network}`, pot: 'codesOfNetwork' } as const
  return (await records.findOne('priv_user', { username: number }))
    ? ({ ...stranger, payer: `${network} accounts`, sms: 'codeForAccount' } as const)
    : ({ ...stranger, payer: network, sms: 'codeForNewNumber' } as const)
}

/** The column holds the origin. A former release left it empty for strangers. */
const isInLane = (lane: string) => (lane ? sql`lane = ${lane}` : sql`(lane = '' or lane like 'at %')`)

/**
 * Sends a code to a phone number, an e-mail address or, if `number` is a person's id, their chat with Support. Earlier
 * codes of it end.
 */
export async function sendCode(context: Call<Access>, number: string) {
  const { query, settings, network } = context
  const { lane, origin, pot, payer, sms } = await askerOf(context, number)
  const ofLane = sql`number = ${number} and ${isInLane(lane)}`
  const hasHadMany =
    !lane && !(await spendIfLeft(context, 'codesToReceiverOfNetwork', `${number} ${network}`))
  if (hasHadMany || !(await spendIfLeft(context, 'codesToReceiver', `${number} ${lane}`))) {
    // Whoever asked for them, all these codes went to the number's owner. So the last one works, unless it was guessed at.
    const last = await query(sql`
      update phone_code set created_at = now(), lane = ${origin}
      where ${ofLane} and tries_left = ${TRIES_PER_CODE} and (lane = ${origin} or not ${hasHadMany}) returning id`)
    if (last.length > 0) return
    throw tellThePerson(ALLOWANCES.codesToReceiver.refusal)
  }
  await spendAllowance(context, pot, payer)

  await query(sql`update phone_code set tries_left = 0 where ${ofLane}`)
  const id = randomToken()
  const code = String(randomInt(10 ** CODE_LENGTH)).padStart(CODE_LENGTH, '0')
  await query(sql`
    insert into phone_code (id, number, digest, tries_left, lane)
    values (${id}, ${number}, ${codeDigest(id, code)}, ${TRIES_PER_CODE}, ${origin})`)
  // The last line is the one from which a browser fills in the code, and only for this site.
  const site = new URL(settings.publicUrl).hostname
  const text = `${code} is your Tolvane code. It works for ${CODE_LIFE}. Never share it.\n\n@${site} #${code}`
  if (number.includes('@'))
    await sendMail(context, { to: number, subject: 'Your Tolvane code', text, codeId: id })
  else if (/^\d+$/.test(number)) await sendSms(context, { to: number, text, codeId: id }, sms)
  else await writeAsSupport(context, number, text)
}

/**
 * Uses the code up, or refuses and counts the try. A phone may have left the network from which it asked, so any
 * code of the number will do. The first try at a code counts whatever others have guessed.
 */
export async function redeemCode(context: Call<Access>, number: string, code: string) {
  const { query, network } = context
  const { lane, origin, pot, payer } = await askerOf(context, number)
  const wrongTries = [
    ['wrongCodesOfReceiver', `${number} ${lane}`],
    ['wrongCodesOfNetwork', network],
  ] as const
  const sent = await query<{ id: string; digest: string; is_first_try: boolean }>(sql`
    update phone_code set tries_left = tries_left - (lane = ${origin})::integer
    where number = ${number} and ${CODE_WORKS}
    returning id, digest, lane = ${origin} and tries_left = ${TRIES_PER_CODE - 1} as is_first_try`)
  if (!sent.some(({ is_first_try }) => is_first_try))
    for (const [allowance, subject] of wrongTries) await demandAllowance(context, allowance, subject)
  if (!sent.some(({ id, digest }) => digest === codeDigest(id, code))) {
    for (const [allowance, subject] of wrongTries) await spendIfLeft(context, allowance, subject)
    throw wrongCredentials('wrong or ended code').keepingWrites()
  }
  const codes = sql`delete from phone_code where number = ${number} returning lane`
  const paid = (await query<{ lane: string }>(codes)).filter((code) => code.lane === origin)
  await spendIfLeft(context, pot, payer, -paid.length)
  await noteLogin(context, number, network)
}
