import { z } from 'zod'
import type { PayPalOrderStatus } from '../../contract/deals/chatRecords'
import { BadAnswer } from '../log'
import type { Order, Terms } from './orderRows'

// PayPal's own words stay in this file. Each function may be called again at any time: whatever moves money has an
// id that is made of the order's, under which PayPal answers a repeat with the first outcome.

export interface PayPalSettings {
  clientId: string
  clientSecret: string
  /** The merchant id of the marketplace itself. */
  partnerId: string
  attributionId?: string
  apiUrl: string
}

const TIME_LIMIT_MS = 10_000
/** A token is renewed so long before it ends. */
const TOKEN_MARGIN_MS = 60_000

/** What keeps money from an account until its owner sees to it at PayPal. */
const PAYEE_ISSUES = [
  'AUTH_CAPTURE_NOT_ENABLED',
  'INVALID_ACCOUNT_STATUS',
  'PAYEE_ACCOUNT_INVALID',
  'PAYEE_ACCOUNT_LOCKED_OR_CLOSED',
  'PAYEE_ACCOUNT_RESTRICTED',
  'PERMISSION_DENIED',
  'TRANSACTION_RECEIVING_LIMIT_EXCEEDED',
]

/** The one issue by which the chat tells the seller what to do. */
export const SELLER_MUST_ACT = {
  issue: 'PAYEE_ACCOUNT_NOT_VERIFIED',
  description: 'The seller’s PayPal account cannot receive payments until it is linked again.',
}

export const ORDER_HAS_ENDED = { issue: 'ORDER_NOT_APPROVED', description: 'The order has ended.' }

/** PayPal has understood what was asked, and will not do it. */
export class PayPalSaysNo extends Error {
  constructor(
    readonly path: string,
    readonly status: number,
    readonly issue: string,
    readonly description = issue,
  ) {
    super(`PayPal refuses ${path}: ${issue}`)
  }

  /** Whether the seller has to act first. Not in calls about an account itself, as these are made for its owner. */
  get needsSeller() {
    return PAYEE_ISSUES.includes(this.issue) && !this.path.includes('/customer/')
  }
}

export const saysNo = (error: unknown, ...issues: string[]) =>
  error instanceof PayPalSaysNo && (issues.length === 0 || issues.includes(error.issue))

class NotThere extends BadAnswer {}

/** Returns nothing when PayPal does not know what it was asked for, and throws any other error again. */
function orNothing(error: unknown): undefined {
  if (!(error instanceof NotThere)) throw error
}

const token = z.object({ access_token: z.string(), expires_in: z.number() })
const tokens = new WeakMap<PayPalSettings, { text: string; endsAt: number }>()

async function tokenFor(api: PayPalSettings, signal: AbortSignal) {
  const known = tokens.get(api)
  if (known && known.endsAt > Date.now()) return known.text
  const response = await fetch(new URL('/v1/oauth2/token', api.apiUrl), {
    method: 'POST',
    headers: {
      Authorization: `Basic ${Buffer.from(`${api.clientId}:${api.clientSecret}`).toString('base64')}`,
    },
    body: new URLSearchParams({ grant_type: 'client_credentials' }),
    signal,
  })
  if (!response.ok) throw new BadAnswer('PayPal', `${response.status} to the client id and secret`)
  const { access_token, expires_in } = token.parse(await response.json())
  tokens.set(api, { text: access_token, endsAt: Date.now() + expires_in * 1000 - TOKEN_MARGIN_MS })
  return access_token
}

interface Asking {
  /** Makes it a POST. */
  id?: string
  body?: object
  /** The seller in whose name the marketplace asks. */
  merchantId?: string | null
}

const refusal = z.object({
  name: z.string().optional(),
  details: z.array(z.object({ issue: z.string(), description: z.string().optional() })).optional(),
})

function assertionFor({ clientId }: PayPalSettings, merchantId: string) {
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  return `${part({ alg: 'none' })}.${part({ iss: clientId, payer_id: merchantId })}.`
}

async function attempt(api: PayPalSettings, path: string, asking: Asking, signal: AbortSignal) {
  const { id, body, merchantId } = asking
  const response = await fetch(new URL(path, api.apiUrl), {
    method: id ? 'POST' : 'GET',
    headers: {
      Authorization: `Bearer ${await tokenFor(api, signal)}`,
      'Content-Type': 'application/json',
      // Without this header an answer is little more than an id.
      Prefer: 'return=representation',
      ...(id && { 'PayPal-Request-Id': id }),
      ...(merchantId && { 'PayPal-Auth-Assertion': assertionFor(api, merchantId) }),
      ...(api.attributionId && { 'PayPal-Partner-Attribution-Id': api.attributionId }),
    },
    body: body && JSON.stringify(body),
    signal,
  })
  const text = await response.text()
  if (response.ok) return text ? JSON.parse(text) : {}
  if (response.status === 401) tokens.delete(api)
  if (!id && response.status === 404) throw new NotThere('PayPal', `404 to ${path}`)
  if (response.status === 403 || (id && [400, 401, 404, 422].includes(response.status))) {
    const { name = '', details } = refusal.parse(JSON.parse(text))
    // Without details a 401 is about the token, which the next attempt renews.
    if (response.status !== 401 || details?.length)
      throw new PayPalSaysNo(path, response.status, details?.[0]?.issue ?? name, details?.[0]?.description)
  }
  throw new BadAnswer('PayPal', response.status >= 500 ? response.status : `${response.status} to ${path}`)
}

/** A lost answer is asked for once more, if there is time left. */
async function ask<Answer>(
  api: PayPalSettings,
  path: string,
  form: z.ZodType<Answer>,
  asking: Asking = {},
): Promise<Answer> {
  const signal = AbortSignal.timeout(TIME_LIMIT_MS)
  const answer = await attempt(api, path, asking, signal).catch((error) => {
    if (saysNo(error) || signal.aborted) throw error
    return attempt(api, path, asking, signal)
  })
  return form.parse(answer)
}

const links = z.object({ links: z.array(z.object({ rel: z.string(), href: z.url() })) })

function linkIn({ links: all }: z.infer<typeof links>, ...names: string[]) {
  const link = all.find(({ rel }) => names.includes(rel))
  if (!link) throw new Error(`PayPal sends no link "${names[0]}"`)
  return link.href
}

// Accounts

const merchant = z.object({ merchant_id: z.string() })
const merchantState = z.object({
  payments_receivable: z.boolean(),
  primary_email_confirmed: z.boolean(),
  primary_email: z.string().optional(),
})

/** Returns the page where a seller links their account. */
export async function linkingPage(api: PayPalSettings, trackingId: string, returnUrl: string) {
  const rest_api_integration = {
    integration_method: 'PAYPAL',
    integration_type: 'THIRD_PARTY',
    third_party_details: { features: ['PAYMENT', 'REFUND', 'PARTNER_FEE', 'DELAY_FUNDS_DISBURSEMENT'] },
  }
  const body = {
    tracking_id: trackingId,
    partner_config_override: { return_url: returnUrl },
    operations: [{ operation: 'API_INTEGRATION', api_integration_preference: { rest_api_integration } }],
    products: ['EXPRESS_CHECKOUT'],
    legal_consents: [{ type: 'SHARE_DATA_CONSENT', granted: true }],
  }
  return linkIn(
    await ask(api, '/v2/customer/partner-referrals', links, { id: trackingId, body }),
    'action_url',
  )
}

/** Nothing until the seller has finished the page. `problem` tells what still keeps money from the account. */
export async function linkedMerchant(api: PayPalSettings, trackingId: string) {
  const path = `/v1/customer/partners/${api.partnerId}/merchant-integrations`
  const query = new URLSearchParams({ tracking_id: trackingId })
  const found = await ask(api, `${path}?${query}`, merchant).catch(orNothing)
  const state = found && (await ask(api, `${path}/${found.merchant_id}`, merchantState).catch(orNothing))
  if (!state) return undefined
  const problem = !state.primary_email_confirmed
    ? 'Please confirm your e-mail address on PayPal, then link your account again.'
    : !state.payments_receivable &&
      'PayPal does not let your account receive payments yet. Please see to it there, then link it again.'
  return { ...found, email: state.primary_email ?? '', problem: problem || undefined }
}

// Payments

const IN_WHOLE_UNITS = ['HUF', 'JPY', 'TWD']
const CURRENCIES = [
  ...IN_WHOLE_UNITS,
  ...['AUD', 'BRL', 'CAD', 'CHF', 'CZK', 'DKK', 'EUR', 'GBP', 'HKD', 'ILS', 'MXN', 'MYR', 'NOK', 'NZD'],
  ...['PHP', 'PLN', 'SEK', 'SGD', 'THB', 'USD'],
]

export const takesCurrency = (currency: string) => CURRENCIES.includes(currency)

export const moneyOf = (amount: number, currency: string) => ({
  currency_code: currency,
  value: amount.toFixed(IN_WHOLE_UNITS.includes(currency) ? 0 : 2),
})

export const takesExactly = (amount: number, currency: string) =>
  Math.abs(Number(moneyOf(amount, currency).value) - amount) < 0.001

/** PayPal's limit of 127 is meant for plain letters; others count for more. */
const DESCRIPTION_BYTES = 127

/** Leaves out a character that would be cut in two. */
const shortened = (text: string) =>
  new TextDecoder().decode(Buffer.from(text).subarray(0, DESCRIPTION_BYTES), { stream: true })

interface Checkout extends Pick<Terms, 'amount' | 'currency' | 'method'> {
  /** The id of the request. Any will do: a second order does no harm, as nobody approves it. */
  id: string
  payee: string
  what: string
  returnUrl: string
  cancelUrl: string
}

const money = z.object({ currency_code: z.string(), value: z.string() })
const capture = z.object({
  id: z.string(),
  status: z.string(),
  amount: money,
  seller_receivable_breakdown: z
    .object({
      paypal_fee: money.optional(),
      platform_fees: z.array(z.object({ amount: money })).optional(),
      net_amount: money.optional(),
    })
    .optional(),
})

const reason = z.string().optional()
const refunding = z
  .object({
    id: z.string(),
    status: z.string(),
    amount: money,
    status_details: z.object({ reason }).optional(),
  })
  .transform(({ status_details, ...it }) => ({ ...it, reason: status_details?.reason }))

const reservation = z.object({ id: z.string(), status: z.string() })

const order = z.object({
  id: z.string(),
  status: z.string(),
  purchase_units: z
    .array(
      z.object({
        shipping: z
          .object({
            name: z.object({ full_name: z.string().optional() }).optional(),
            address: z.record(z.string(), z.unknown()).optional(),
          })
          .optional(),
        payments: z
          .object({
            authorizations: z.array(reservation).optional(),
            captures: z.array(capture).optional(),
            refunds: z.array(refunding).optional(),
          })
          .optional(),
      }),
    )
    .optional(),
})

export async function createOrder(api: PayPalSettings, checkout: Checkout) {
  const { amount, currency, method, payee } = checkout
  const experience_context = {
    brand_name: 'Tolvane',
    // A transfer from a bank would take days.
    payment_method_preference: 'IMMEDIATE_PAYMENT_REQUIRED',
    shipping_preference: method === 'shipping' ? 'GET_FROM_FILE' : 'NO_SHIPPING',
    return_url: checkout.returnUrl,
    cancel_url: checkout.cancelUrl,
  }
  const body = {
    intent: 'AUTHORIZE',
    purchase_units: [
      {
        amount: moneyOf(amount, currency),
        payee: { merchant_id: payee },
        description: shortened(checkout.what),
      },
    ],
    payment_source: { paypal: { experience_context } },
  }
  const made = await ask(api, '/v2/checkout/orders', order.extend(links.shape), { id: checkout.id, body })
  return { id: made.id, address: linkIn(made, 'payer-action', 'approve') }
}

const ADDRESS_LINES = [
  'address_line_1',
  'address_line_2',
  'admin_area_2',
  'admin_area_1',
  'postal_code',
  'country_code',
]

/** PayPal waits for the buyer, or was asked before. */
const GOES_ON = ['ORDER_NOT_APPROVED', 'PAYER_ACTION_REQUIRED', 'ORDER_ALREADY_AUTHORIZED']

/**
 * Reserves the buyer's money once they have approved the order. Returns nothing until then, and null when it is too
 * late. When the seller's account does not let the money through, the answer has no `authorizationId`.
 */
export async function reserve(api: PayPalSettings, orderId: string) {
  const path = `/v2/checkout/orders/${orderId}`
  let shown = await ask(api, path, order).catch(orNothing)
  let [isRefused, needsSeller] = [false, false]
  if (shown?.status === 'APPROVED') {
    const asking = { id: `reserve-${orderId}`, body: {} }
    shown = await ask(api, `${path}/authorize`, order, asking).catch((error) => {
      if (!saysNo(error)) throw error
      isRefused = !saysNo(error, ...GOES_ON)
      needsSeller = error.needsSeller
      return ask(api, path, order)
    })
  }
  const [unit] = shown?.purchase_units ?? []
  const authorization = unit?.payments?.authorizations?.[0]
  if (!authorization && needsSeller) return { authorizationId: null, shipping: null }
  if (!authorization) return isRefused || !shown || shown.status === 'VOIDED' ? null : undefined
  if (['DENIED', 'VOIDED'].includes(authorization.status)) return null
  const { name, address } = unit?.shipping ?? {}
  const shipping = address && {
    name: name?.full_name ?? '',
    address: ADDRESS_LINES.flatMap((key) => address[key] ?? []).join(', '),
  }
  return { authorizationId: authorization.id, shipping: shipping ?? null }
}

/** What was taken, or why it was not. Money that PayPal still examines has an id too, and is taken or given back later. */
export type Taking = { captureId?: string } & (
  | { payment: PayPalOrderStatus['payment']; error?: undefined }
  | { payment?: undefined; error?: { issue: string; description: string } }
)

const TAKEN = ['COMPLETED', 'PARTIALLY_REFUNDED']
const NOTHING_TAKEN = ['DECLINED', 'FAILED']

type Payment = z.infer<typeof capture>
type Refund = z.infer<typeof refunding>
type Money = Awaited<ReturnType<typeof moneyFor>>

const wasMade = ({ status }: Payment) => !NOTHING_TAKEN.includes(status)

/**
 * What PayPal shows of an order's money, the largest payment first. Sellers can take by hand what is reserved, also in
 * parts, and hide their payments, but the order is the marketplace's own.
 */
async function moneyFor(api: PayPalSettings, it: Order, knownId = it.capture_id) {
  const shown = await ask(api, `/v2/checkout/orders/${it.id}`, order).catch((error) => {
    // PayPal forgets what nobody has approved, and what is over since long.
    if (it.authorization_id && !knownId) throw error
    return orNothing(error)
  })
  const { authorizations = [], captures = [], refunds = [] } = shown?.purchase_units?.[0]?.payments ?? {}
  if (knownId && !captures.some(({ id }) => id === knownId))
    captures.push(await ask(api, `/v2/payments/captures/${knownId}`, capture))
  const taken = captures
    .filter(wasMade)
    .toSorted((one, other) => Number(other.amount.value) - Number(one.amount.value))
  return { authorization: authorizations[0], isListed: captures.length > 0, taken, refunds }
}

const covers = ({ amount: paid }: Payment, { amount, currency }: Order) =>
  Number(paid.value) >= Number(moneyOf(amount, currency).value)

/** Takes the reserved money, less the marketplace's fee. In person PayPal keeps it until it is paid out. */
export async function take(api: PayPalSettings, it: Order): Promise<Taking> {
  const disbursement_mode = it.method === 'shipping' ? 'INSTANT' : 'DELAYED'
  const fees = it.fee ? [{ amount: moneyOf(it.fee, it.currency) }] : undefined
  const body = { final_capture: true, payment_instruction: { disbursement_mode, platform_fees: fees } }
  const path = `/v2/payments/authorizations/${it.authorization_id}/capture`
  let error = { issue: 'CAPTURE_DECLINED', description: 'PayPal has not let the payment through.' }
  let taken: Payment | undefined
  if (!it.capture_id)
    taken = await ask(api, path, capture, { id: `take-${it.id}`, body }).catch((refusal) => {
      if (!(refusal instanceof PayPalSaysNo)) throw refusal
      const { issue, description, needsSeller } = refusal
      error = needsSeller ? SELLER_MUST_ACT : { issue, description }
      return undefined
    })
  // A repeat gets the first answer, which may no longer be true.
  if (taken?.status !== 'COMPLETED') {
    const shown = await moneyFor(api, it, taken?.id ?? it.capture_id)
    taken = shown.taken.find((payment) => covers(payment, it))
  }
  if (taken?.status === 'PENDING') return { captureId: taken.id }
  if (!taken) return { error }
  if (!TAKEN.includes(taken.status)) return { captureId: taken.id, error }
  const nothing = moneyOf(0, it.currency)
  const { paypal_fee, platform_fees, net_amount } = taken.seller_receivable_breakdown ?? {}
  const payment = {
    total: taken.amount,
    paypal_fee: paypal_fee ?? nothing,
    platform_fee: platform_fees?.[0]?.amount ?? nothing,
    net_amount: net_amount ?? taken.amount,
  }
  return { captureId: taken.id, payment }
}

/** PayPal had accepted to move money, and then did not. It tries again only under a new id. */
export class PayPalFailed extends PayPalSaysNo {}

const payout = z
  .object({ item_id: z.string(), processing_state: z.object({ status: z.string(), reason }) })
  .transform(({ item_id, processing_state }) => ({ id: item_id, ...processing_state }))

const ARRIVED = ['SUCCESS', 'COMPLETED']
const FAILED = ['FAILED', 'CANCELLED']

/** Asks for money to be moved, and answers how far it is. That can be asked for again at `whereShown`. */
async function move<Moved extends { id: string; status: string; reason?: string }>(
  api: PayPalSettings,
  path: string,
  form: z.ZodType<Moved>,
  whereShown: string,
  asking: Asking,
) {
  let shown = await ask(api, path, form, asking)
  // A repeat may get the first answer, which is no longer true.
  if (![...ARRIVED, ...FAILED].includes(shown.status))
    shown = await ask(api, `${whereShown}/${shown.id}`, form, { merchantId: asking.merchantId })
  if (FAILED.includes(shown.status)) throw new PayPalFailed(path, 200, shown.reason ?? shown.status)
  return shown
}

const tryOf = (what: string, { id, failures }: Order) =>
  failures ? `${what}-${id}-${failures}` : `${what}-${id}`

/** Returns whether the seller has the money. */
export async function payOut(api: PayPalSettings, it: Order): Promise<boolean> {
  const path = '/v1/payments/referenced-payouts-items'
  const body = { reference_id: it.capture_id, reference_type: 'TRANSACTION_ID' }
  return ARRIVED.includes((await move(api, path, payout, path, { id: tryOf('pay-out', it), body })).status)
}

/** Answers a refusal as a value, and throws any other error again. */
function asRefusal(error: unknown): unknown {
  if (!saysNo(error)) throw error
  return error
}

/**
 * Lets go of what is reserved for an order. Returns what PayPal shows of its money afterwards and, if something is still
 * reserved, the refusal.
 */
export async function release(api: PayPalSettings, it: Order) {
  const id = it.authorization_id ?? (await moneyFor(api, it)).authorization?.id
  const path = `/v2/payments/authorizations/${id}`
  const letGo = () => ask(api, `${path}/void`, z.unknown(), { id: tryOf('void', it), merchantId: it.payee })
  const refusal = id && (await letGo().then(() => undefined, asRefusal))
  let shown = await moneyFor(api, it)
  if (!refusal) return { shown }
  const isHidden = (error: unknown) => void (error instanceof NotThere || asRefusal(error))
  const { status = '' } = (await ask(api, path, reservation).catch(isHidden)) ?? shown.authorization ?? {}
  // A repeat of the taking tells what was taken.
  if (status === 'CAPTURED' && it.begun === 'taking' && shown.taken.length === 0)
    shown = await moneyFor(api, it, (await take(api, { ...it, authorization_id: id })).captureId)
  // The order may list later what was taken.
  const isOver = status === 'CAPTURED' ? shown.isListed : ['DENIED', 'VOIDED'].includes(status)
  return { shown, refusal: isOver ? undefined : refusal }
}

const hasArrived = ({ status }: Refund) => status === 'COMPLETED'

/** In the smallest unit, as sums of others are not exact. */
const sumOf = (parts: { amount: Payment['amount'] }[]) =>
  parts.reduce((sum, { amount }) => sum + Math.round(100 * Number(amount.value)), 0)

const FEE_STAYS = ['PLATFORM_FEE_EXCEEDED', 'PLATFORM_FEE_NOT_ENABLED']

/** The seller gives back what they got, the marketplace its fee, unless it has done so with an earlier part. */
async function askBack(api: PayPalSettings, it: Order, payment: Payment, nextTry: string): Promise<Refund> {
  const path = `/v2/payments/captures/${payment.id}/refund`
  const askFor = (id: string, platform_fees?: object[]) =>
    move(api, path, refunding, '/v2/payments/refunds', {
      id,
      body: { payment_instruction: { platform_fees } },
      merchantId: it.payee,
    })
  const fees = payment.seller_receivable_breakdown?.platform_fees?.map(({ amount }) => ({ amount }))
  return askFor(nextTry, fees).catch((error) => {
    if (!saysNo(error, ...FEE_STAYS)) throw error
    return askFor(`${nextTry}-rest`)
  })
}

/**
 * Asks back what was taken for an order. Returns whether the buyer has all of it. That a refund has arrived does not tell:
 * the seller may have given back the rest by hand, from a bank account that turns out to be empty.
 */
export async function refund(api: PayPalSettings, it: Order, { taken, refunds }: Money): Promise<boolean> {
  // What is left after an earlier refund is asked for anew, or PayPal would repeat its answer.
  const earlier = refunds.filter(({ status }) => status !== 'PENDING').length
  const made: Refund[] = []
  let refusal: unknown
  await Promise.all(
    taken.map((payment) =>
      askBack(api, it, payment, `${tryOf('refund', it)}-${payment.id}-${earlier}`).then(
        (answer) => made.push(answer),
        (error) => {
          refusal = asRefusal(error)
        },
      ),
    ),
  )
  const shown = await moneyFor(api, it)
  // A payment that has come to nothing leaves the money reserved.
  if (shown.taken.length < taken.length) return false
  const all = [...made, ...shown.refunds.filter(({ id }) => !made.some((known) => known.id === id))]
  // What the buyer has got by a case is no refund of the seller's.
  const isBack =
    all.length > 0
      ? sumOf(all.filter(hasArrived)) >= sumOf(shown.taken)
      : shown.taken.every(({ status }) => status === 'REFUNDED')
  if (isBack) return true
  const isUnderWay = [...all, ...shown.taken].some(({ status }) => status === 'PENDING')
  if (refusal && !isUnderWay) throw refusal
  return false
}
