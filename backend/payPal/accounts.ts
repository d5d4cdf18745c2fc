import { ErrorCode } from '../../contract/wire/errors'
import type { Call } from '../api/call'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { allOf, sql } from '../database/sql'
import { errorBody } from '../http/router'
import { offersPayPal } from '../providers'
import { Refusal, tellThePerson } from '../refusals'
import { randomToken } from '../secrets'

/** In the order of their codes. */
const REFUSALS = {
  notLinked: 'Please link your PayPal account first.',
  notFinished: 'Your PayPal account has not been linked. Please try again.',
  paymentHeld: 'A payment is being held for you. You can remove your PayPal account once that deal is over.',
  paymentFailed: 'PayPal could not take the payment.',
  notApproved: 'This payment has not been approved on PayPal.',
}

export const payPalRefusal = (name: keyof typeof REFUSALS) =>
  new Refusal(ErrorCode.PayPal + Object.keys(REFUSALS).indexOf(name), REFUSALS[name])

/** Nobody must believe that money has moved. */
export function demandPayPal({ settings }: Context) {
  if (!offersPayPal(settings))
    throw tellThePerson('PayPal is not available here. Please agree on cash instead.')
}

export interface Onboarding {
  tracking_id: string
  person_id: string
  /** Null until the page has been filled in. */
  merchant_id: string | null
  email: string | null
  refuses_payments: boolean
}

/** Like PayPal's own ids: capitals and digits. */
export const payPalId = () => Buffer.from(randomToken(8), 'base64url').toString('hex').toUpperCase()

export async function linkedAccountOf({ query }: Queries, personId: string) {
  const [account] = await query<Onboarding>(sql`
    select paypal_onboarding.* from paypal_onboarding join priv_user on _id = person_id
    where person_id = ${personId} and merchant_id = fields->>'paypal_merchant_id'`)
  return account
}

export async function demandLinkedAccount(context: Context, personId: string) {
  demandPayPal(context)
  if (!(await linkedAccountOf(context, personId))) throw payPalRefusal('notLinked')
}

/** Answers the tracking id. */
export async function beginOnboarding(context: Context, personId: string): Promise<string> {
  demandPayPal(context)
  const trackingId = randomToken(24)
  await context.query(
    sql`insert into paypal_onboarding (tracking_id, person_id) values (${trackingId}, ${personId})`,
  )
  return trackingId
}

export const findOnboarding = async ({ query }: Queries, trackingId: string) =>
  (await query<Onboarding>(sql`select * from paypal_onboarding where tracking_id = ${trackingId}`))[0]

/** Once only: whoever finds the address later cannot change the account. */
export async function finishOnboarding(
  { query }: Queries,
  trackingId: string,
  { email, refusesPayments = false }: { email: string; refusesPayments?: boolean },
) {
  await query(sql`
    update paypal_onboarding set merchant_id = ${payPalId()}, email = ${email}, refuses_payments = ${refusesPayments}
    where tracking_id = ${trackingId} and merchant_id is null`)
}

/** The person's own onboarding with this merchant id; without one, their latest. */
export async function linkAccount({ query, records }: Context, personId: string, merchantId?: string) {
  const [onboarding] = await query<Onboarding>(sql`
    select * from paypal_onboarding
    where ${allOf([sql`person_id = ${personId}`, merchantId !== undefined && sql`merchant_id = ${merchantId}`])}
    order by created_at desc limit 1`)
  const priv_user = await records.require('priv_user', personId)
  if (!onboarding?.merchant_id) return { priv_user, ...errorBody(payPalRefusal('notFinished')) }
  const link = { paypal_merchant_id: onboarding.merchant_id, paypal_email: onboarding.email ?? '' }
  return { priv_user: await records.update(priv_user, link) }
}

export async function unlinkAccount({ query, records, caller }: Call) {
  const held = await query(sql`
    select from paypal_order join product on _id = product_id where owner = ${caller.id} and state = 'held'`)
  if (held.length > 0) throw payPalRefusal('paymentHeld')
  await query(sql`delete from paypal_onboarding where person_id = ${caller.id}`)
  const account = { recordType: 'priv_user', _id: caller.id } as const
  return { priv_user: await records.update(account, { paypal_merchant_id: '', paypal_email: '' }) }
}
