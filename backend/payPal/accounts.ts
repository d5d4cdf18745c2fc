import { CANCEL_REQUEST_STATES } from '../../contract/deals/topicStates'
import { ErrorCode, PAYMENT_FAILED } from '../../contract/wire/errors'
import { readFormerAddress } from '../accounts/accountProof'
import { addressesOf, mailConfirmation, tellOwner, textOwner } from '../accounts/emailAddresses'
import type { Call } from '../api/call'
import { writeAsSupport } from '../chats/directChats'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { allOf, type Sql, sql } from '../database/sql'
import { errorBody } from '../http/router'
import type { Caller } from '../people/sessions'
import { offersPayPal } from '../providers'
import { Refusal, tellThePerson } from '../refusals'
import { randomToken } from '../secrets'
import type { Order, Terms } from './orderRows'
import { ask } from './payments'
import { linkedMerchant, linkingPage, type PayPalSettings, takesCurrency, takesExactly } from './restApi'
import { CONNECT_PATH, payPalId } from './standIn'

const NOT_LED_BACK =
  'Your PayPal account is not linked yet, since its page was closed too early. Please link it again, and at the end let PayPal lead you back to Tolvane.'

const REFUSALS = {
  notLinked: [ErrorCode.PayPal, 'Please link your PayPal account first.'],
  notFinished: [ErrorCode.PayPal + 1, 'Your PayPal account has not been linked. Please try again.'],
  paymentFailed: [PAYMENT_FAILED, 'PayPal could not take the payment.'],
  notApproved: [
    ErrorCode.PayPal + 4,
    'This payment has not been approved on PayPal, or the listing was changed meanwhile. Please read it and try again, or choose another way to pay there.',
  ],
} as const

export function payPalRefusal(name: keyof typeof REFUSALS, instead?: string) {
  const [code, sentence] = REFUSALS[name]
  return new Refusal(code, instead ?? sentence)
}

/** An order with a payee was made with PayPal itself. Its money moves only while this server has access to PayPal. */
export function demandAccessToMoney({ settings }: Context, { payee }: Pick<Order, 'payee'>) {
  if (payee && !settings.payPal)
    throw tellThePerson('PayPal cannot be reached from here at the moment. Please try again later.')
}

type Price = Pick<Terms, 'amount' | 'currency'>

/** Refuses what PayPal cannot take here, so that nobody believes that money has moved. */
export function demandPayPal({ settings }: Context, price?: Price) {
  if (!offersPayPal(settings))
    throw tellThePerson('PayPal is not available here. Please agree on cash instead.')
  if (!settings.payPal || !price) return
  const { amount, currency } = price
  if (!takesCurrency(currency))
    throw tellThePerson(`PayPal does not take ${currency}. Please agree on cash instead.`)
  if (!takesExactly(amount, currency))
    throw tellThePerson(`PayPal cannot take exactly ${amount} ${currency}. Please agree on a whole amount.`)
}

export interface Onboarding {
  tracking_id: string
  person_id: string
  /** Null until the page has been filled in. */
  merchant_id: string | null
  email: string | null
  refuses_payments: boolean
}

export async function linkedAccountOf({ query }: Queries, personId: string) {
  const [account] = await query<Onboarding>(sql`
    select paypal_onboarding.* from paypal_onboarding join priv_user on _id = person_id
    where person_id = ${personId} and merchant_id = fields->>'paypal_merchant_id'`)
  return account
}

export async function demandLinkedAccount(context: Context, personId: string, price: Price) {
  demandPayPal(context, price)
  if (!(await linkedAccountOf(context, personId))) throw payPalRefusal('notLinked')
}

/** Whoever begins to link an account. The people of the examples have no session. */
type Linker = Pick<Caller, 'id'> & Partial<Pick<Caller, 'session'>>

/**
 * A condition on the table `paypal_onboarding`. What a thief has begun ends with the thief's session or, if that was the
 * owner's phone, soon. Who has no account at PayPal yet needs time to open one there.
 */
const isBegunBy = ({ id, session }: Caller) =>
  sql`person_id = ${id} and begun_in = ${session} and created_at > now() - interval '3 hours'
    and exists (select from session where digest = ${session})`

const keepOnboarding = ({ query }: Queries, { id, session }: Linker, trackingId: string) =>
  query(sql`
    insert into paypal_onboarding (tracking_id, person_id, begun_in) values (${trackingId}, ${id}, ${session})`)

/** Notes that a person begins to link an account at the stand-in. Returns the tracking id. */
export async function beginOnboarding(context: Context, linker: Linker): Promise<string> {
  const trackingId = randomToken(24)
  await keepOnboarding(context, linker, trackingId)
  return trackingId
}

/** A deal can end by itself and the money go back, so whoever pays or is to be paid must be within reach of a letter. */
export async function demandConfirmedAddress(context: Context, personId: string) {
  const { records, settings } = context
  const { email_verified, mobile_verified, is_anonymous } = await records.require('tolvane_user', personId)
  if (email_verified || mobile_verified || settings.development) return
  if ((await readFormerAddress(context, personId)).length > 0) return
  if (is_anonymous) throw tellThePerson('Please log in first, so that we can write to you about your money.')
  await mailConfirmation(context, personId)
  throw tellThePerson(
    'Please confirm your e-mail address first, so that we can write to you about your money. We have just mailed you a link.',
  ).keepingWrites()
}

/** Returns the page where the caller links their account. */
export async function beginLinking(call: Call): Promise<string> {
  demandPayPal(call)
  await demandConfirmedAddress(call, call.caller.id)
  const { payPal, publicUrl } = call.settings
  if (!payPal) return publicUrl + CONNECT_PATH + (await beginOnboarding(call, call.caller))
  const { trackingId, address } = await ask(call, 'linking', async () => {
    const trackingId = randomToken(24)
    return { trackingId, address: await linkingPage(payPal, trackingId, `${publicUrl}return_connect`) }
  })
  await keepOnboarding(call, call.caller, trackingId)
  return address
}

export const findOnboarding = async ({ query }: Queries, trackingId: string) =>
  (await query<Onboarding>(sql`select * from paypal_onboarding where tracking_id = ${trackingId}`))[0]

/** Notes the linked account, but only once: whoever finds the address later cannot change it. */
export async function finishOnboarding(
  { query }: Queries,
  trackingId: string,
  { email, refusesPayments = false }: { email: string; refusesPayments?: boolean },
) {
  const [finished] = await query<Onboarding>(sql`
    update paypal_onboarding set merchant_id = ${payPalId()}, email = ${email}, refuses_payments = ${refusesPayments}
    where tracking_id = ${trackingId} and merchant_id is null returning *`)
  return finished
}

/** The person may have finished the page of an earlier try. */
const TRIES_ASKED_FOR = 3

/** What has become of the pages that the caller has begun: the latest that is finished, or the one that led to this account. */
async function askForAccount(call: Call, payPal: PayPalSettings, merchantId?: string) {
  const begun = await call.query<Onboarding>(sql`
    select * from paypal_onboarding where ${isBegunBy(call.caller)}
    order by created_at desc limit ${TRIES_ASKED_FOR}`)
  return ask(call, 'account', async () => {
    for (const onboarding of begun) {
      const merchant = await linkedMerchant(payPal, onboarding.tracking_id)
      if (merchant && (merchantId ?? merchant.merchant_id) === merchant.merchant_id)
        return { ...onboarding, ...merchant }
    }
  })
}

async function askStandIn({ query, caller }: Call, merchantId?: string) {
  const [onboarding] = await query<Onboarding>(sql`
    select * from paypal_onboarding
    where ${allOf([isBegunBy(caller), merchantId ? sql`merchant_id = ${merchantId}` : sql`merchant_id is not null`])}
    order by created_at desc limit 1`)
  return onboarding && { ...onboarding, problem: undefined }
}

/**
 * Links the account with the merchant id that PayPal has led back with, once for each page there. Only whoever has
 * finished PayPal's page learns it: somebody who was talked into finishing another person's page would be paid for that
 * person's sales.
 */
export async function linkAccount(call: Call, merchantId?: string) {
  const { records, settings, caller } = call
  const found = await (settings.payPal
    ? askForAccount(call, settings.payPal, merchantId)
    : askStandIn(call, merchantId))
  const priv_user = await records.require('priv_user', caller.id)
  const refusal = (sentence?: string) => ({ priv_user, ...errorBody(payPalRefusal('notFinished', sentence)) })
  // Somebody who has only closed the page knows that.
  if (!found) return merchantId && merchantId !== priv_user.paypal_merchant_id ? refusal() : { priv_user }
  if (found.problem) return refusal(found.problem)
  if (!merchantId) return priv_user.paypal_merchant_id ? { priv_user } : refusal(NOT_LED_BACK)
  const { tracking_id, email } = found
  const [onboarding] = await call.query<Onboarding>(sql`
    update paypal_onboarding set merchant_id = ${merchantId}, email = ${email}, begun_in = null
    where tracking_id = ${tracking_id} and ${isBegunBy(caller)} returning *`)
  if (!onboarding) return refusal()
  if (merchantId !== priv_user.paypal_merchant_id) await tellOfLink(call, onboarding, priv_user.username)
  return { priv_user: await keepLink(call, onboarding) }
}

async function tellOfLink(call: Call, { email, merchant_id }: Onboarding, number: string | undefined) {
  const account = email || merchant_id
  const news = `The money of your next sales on Tolvane goes to the PayPal account ${account}, which has just been linked in the app. What has been paid before stays with the account that was linked then.`
  // The owner reads neither of the letters if the number or the address is somebody else's by now.
  await writeAsSupport(
    call,
    call.caller.id,
    `${news} If that was not you, remove it in the settings, and change your password.`,
    { isSilent: true },
  )
  // The former address of this week may be the owner's only one, or may be gone.
  for (const own of await addressesOf(call, call.caller.id))
    await tellOwner(call, own, {
      subject: 'A PayPal account was linked to your account',
      text: `${news}\n\nIf that was not you, log out of the app and choose "Forgot password". That unlinks the account and logs out every device.`,
    })
  await textOwner(
    call,
    number,
    `The PayPal account ${account} was just linked to the Tolvane account of this number`,
    ' Then cancel deals that were paid meanwhile.',
  )
}

export const keepLink = ({ records }: Context, { person_id, merchant_id, email }: Onboarding) =>
  records.update(
    { recordType: 'priv_user', _id: person_id },
    { paypal_merchant_id: merchant_id ?? '', paypal_email: email ?? '' },
  )

/**
 * Unlinks the person's account: nobody can pay them by PayPal any more, and the app leads them to link one again. Nor does
 * an account count that somebody has begun to link.
 */
export async function forgetLink({ records, query }: Context, personId: string) {
  await query(sql`update paypal_onboarding set begun_in = null where person_id = ${personId}`)
  return records.update(
    { recordType: 'priv_user', _id: personId },
    { paypal_merchant_id: '', paypal_email: '' },
  )
}

/** A condition on an order and its chat: it is paid, and the item was neither handed over nor sent. */
const IS_UNSENT = sql`(paypal_order.state = 'held' or paypal_order.state = 'paid' and 'accepted_with_paypal' =
  case when topic.state = any(${CANCEL_REQUEST_STATES}) then topic.fields->>'prev_state' else topic.state end)`

/** Whether that holds for one of these deals. `which` is a condition on their chats. */
export const isAnyUnsent = async ({ query }: Context, which: Sql) =>
  (
    await query(sql`
      select from paypal_order join topic on product = product_id and product_buyer = buyer_id
      where ${which} and ${IS_UNSENT} limit 1`)
  ).length > 0

/** The PayPal accounts that get the money for what the person has yet to hand over or to send. */
export async function payeesOfUnsent({ query }: Context, personId: string) {
  const payees = await query<{ payee: string }>(sql`
    select distinct coalesce(nullif(email, ''), payee) as payee
    from paypal_order join topic on product = product_id and product_buyer = buyer_id
      left join paypal_onboarding on merchant_id = payee
    where product_owner = ${personId} and payee is not null
      and ${IS_UNSENT}`)
  return payees.map(({ payee }) => payee)
}
