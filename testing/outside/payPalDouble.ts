import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { PayPalSettings } from '../../backend/payPal/restApi'

/** Where the money of one order is. */
type Place = 'with the buyer' | 'reserved' | 'examined' | 'taken' | 'refunded'

interface PlayedOrder {
  id: string
  status: string
  amount: { currency_code: string; value: string }
  payee: string
  isParcel: boolean
  back: string
  place: Place
  isPaidOut: boolean
  /** How many payouts the back end has asked for. */
  payouts: number
  /** What the back end asked for with the payment. */
  isPaidAtOnce?: boolean
  fees?: unknown
  /** The last refund that was asked for was refused for good. */
  keepsMoney?: boolean
  /** What PayPal says of the payment, once it was to be taken. */
  captured?: string
  /** What it says of a part that the seller has taken by hand. */
  partByHand?: 'COMPLETED' | 'REFUNDED'
  refunds: { id: string; status: string; amount: PlayedOrder['amount'] }[]
}

interface PlayedSeller {
  trackingId: string
  merchantId: string
  back: string
  isLinked: boolean
}

interface Answer {
  status?: number
  body?: unknown
  leadsTo?: string
}

const refused = (issue: string): Answer => ({
  status: 422,
  body: { name: 'UNPROCESSABLE_ENTITY', details: [{ issue, description: `In words: ${issue}` }] },
})

const newId = () => randomBytes(8).toString('hex').toUpperCase()

/**
 * Plays as much of PayPal's REST API as the back end uses, and keeps where the money is. Opening an order's page
 * approves it. A POST that is repeated with the same id gets its first answer.
 */
export async function openPayPal() {
  /**
   * What goes wrong: the share of answers that get lost, what becomes of payments, what each look at a payout or a
   * refund says before it is through (`onTheWay`), and with which issue something is refused (by "refund", "capture",
   * …). With `hidesBy` every look at a payment is refused with that status. With `moods` such things happen by chance.
   */
  const faults = {
    lostAnswers: 0,
    captureStatus: 'COMPLETED',
    onTheWay: [] as string[],
    refusals: {} as Record<string, string>,
    hidesBy: 0,
    moods: 0,
  }
  const oneOf = (usual: string, ...moods: string[]) =>
    Math.random() < faults.moods ? (moods[Math.floor(Math.random() * moods.length)] ?? usual) : usual
  const orders = new Map<string, PlayedOrder>()
  const sellers: PlayedSeller[] = []
  const answers = new Map<string, Answer>()
  let heardOfTaking: (() => void) | undefined
  let beforeLook: (() => Promise<unknown>) | undefined
  /** The state of every seller's account. */
  const account = { payments_receivable: true, primary_email_confirmed: true }

  /** The order of an authorization or a capture, whose id ends in the order's own. */
  const orderOf = (id = '') => orders.get(id.replace(/^\w+-/, ''))

  const reservationOf = ({ place }: PlayedOrder) =>
    ({ reserved: 'CREATED', 'with the buyer': 'VOIDED' })[place as string] ?? 'CAPTURED'

  function shown(order: PlayedOrder): Answer {
    if (order.place === 'examined') capture(order)
    const { id, status, place, isParcel, amount, captured, partByHand, refunds } = order
    const authorizations = place === 'with the buyer' ? [] : [{ id: `A-${id}`, status: reservationOf(order) }]
    const captures = [
      ...(partByHand ? [{ id: `H-${id}`, status: partByHand, amount: { ...amount, value: '1.00' } }] : []),
      ...(captured ? [{ id: `C-${id}`, status: place === 'refunded' ? 'REFUNDED' : captured, amount }] : []),
    ]
    const shipping = isParcel && {
      name: { full_name: 'Robin Tester' },
      address: { address_line_1: '1 Mill Lane', admin_area_2: 'Leeds', postal_code: 'LS1 1AA' },
    }
    return {
      body: {
        id,
        status,
        purchase_units: [{ payments: { authorizations, captures, refunds }, ...(shipping && { shipping }) }],
      },
    }
  }

  function capture(order: PlayedOrder): Answer {
    const status = oneOf(faults.captureStatus, 'PENDING', 'DECLINED')
    order.captured = status
    if (status === 'PENDING') order.place = 'examined'
    else if (status === 'DECLINED') order.place = 'with the buyer'
    else Object.assign(order, { place: 'taken', isPaidOut: order.isPaidAtOnce })
    const seller_receivable_breakdown = { platform_fees: order.fees }
    return { body: { id: `C-${order.id}`, status, amount: order.amount, seller_receivable_breakdown } }
  }

  function payout(order: PlayedOrder): Answer {
    const status = order.isPaidOut
      ? 'SUCCESS'
      : (faults.onTheWay.shift() ?? oneOf('SUCCESS', 'PENDING', 'FAILED'))
    order.isPaidOut = status === 'SUCCESS'
    const reason = status === 'FAILED' ? 'MERCHANT_RESTRICTIONS' : undefined
    return { body: { item_id: `P-${order.id}`, processing_state: { status, reason } } }
  }

  /** Gives back what no earlier refund does, or tells how an earlier one goes on. */
  function refund(order: PlayedOrder, id = `R${order.refunds.length}-${order.id}`): Answer {
    const others = order.refunds.filter((it) => it.id !== id)
    const sumOf = (status: RegExp) =>
      others.reduce((sum, it) => sum + (status.test(it.status) ? Number(it.amount.value) : 0), 0)
    const left = Number(order.amount.value) - sumOf(/COMPLETED|PENDING/)
    if (left <= 0) return refused('CAPTURE_FULLY_REFUNDED')
    const isBack = order.place === 'refunded'
    const status = isBack ? 'COMPLETED' : (faults.onTheWay.shift() ?? oneOf('COMPLETED', 'PENDING', 'FAILED'))
    if (status === 'COMPLETED' && left + sumOf(/COMPLETED/) >= Number(order.amount.value))
      order.place = 'refunded'
    const made = { id, status, amount: { ...order.amount, value: left.toFixed(2) } }
    order.refunds = [...others, made]
    return { body: made }
  }

  // biome-ignore lint/suspicious/noExplicitAny: each body has the form that PayPal has published for its path.
  type Play = (body: any, ...ids: string[]) => Answer

  const plays: [RegExp, Play][] = [
    [/^POST .*\/oauth2\/token$/, () => ({ body: { access_token: 'token', expires_in: 600 } })],
    [
      /^POST .*\/partner-referrals$/,
      ({ tracking_id, partner_config_override }) => {
        const merchantId = newId()
        const back = partner_config_override.return_url
        sellers.push({ trackingId: tracking_id, merchantId, back, isLinked: false })
        return { body: { links: [{ rel: 'action_url', href: `${url}link/${merchantId}` }] } }
      },
    ],
    [
      /^GET .*\/merchant-integrations\?tracking_id=(.+)$/,
      (_, id) => {
        const seller = sellers.find(({ trackingId, isLinked }) => isLinked && trackingId === id)
        return seller
          ? { body: { merchant_id: seller.merchantId } }
          : { ...refused('NOT_FOUND'), status: 404 }
      },
    ],
    [
      /^GET .*\/merchant-integrations\/\w+$/,
      () => ({ body: { ...account, primary_email: 'payee@example.com' } }),
    ],
    [
      /^POST .*\/checkout\/orders$/,
      ({ purchase_units: [{ amount, payee, description, payment_instruction }], payment_source }) => {
        // An order that only reserves money takes none: it comes with the capture.
        if (payment_instruction) return refused('UNSUPPORTED_PAYMENT_INSTRUCTION')
        if (Buffer.byteLength(description) > 127) return refused('INVALID_STRING_MAX_LENGTH')
        const id = newId()
        const { return_url: back, shipping_preference } = payment_source.paypal.experience_context
        const isParcel = shipping_preference !== 'NO_SHIPPING'
        const order = { id, status: 'CREATED', amount, payee: payee.merchant_id, isParcel, back }
        orders.set(id, { ...order, place: 'with the buyer', isPaidOut: false, payouts: 0, refunds: [] })
        return {
          body: { id, status: 'CREATED', links: [{ rel: 'payer-action', href: `${url}pay?token=${id}` }] },
        }
      },
    ],
    [/^GET .*\/checkout\/orders\/(\w+)$/, (_, id) => shown(orderOf(id) as PlayedOrder)],
    [
      /^POST .*\/orders\/(\w+)\/authorize$/,
      (_, id) => {
        const order = orderOf(id)
        if (order?.status !== 'APPROVED') return refused('ORDER_NOT_APPROVED')
        const issue = oneOf('', 'PAYER_CANNOT_PAY')
        if (issue) return refused(issue)
        return shown(Object.assign(order, { status: 'COMPLETED', place: 'reserved' }))
      },
    ],
    [
      /^POST .*\/authorizations\/([\w-]+)\/(capture|void)$/,
      (body, id, what) => {
        const order = orderOf(id)
        if (order?.place !== 'reserved')
          return refused(order?.place === 'with the buyer' ? 'AUTHORIZATION_VOIDED' : 'PREVIOUSLY_CAPTURED')
        if (what === 'capture') {
          const { disbursement_mode, platform_fees: fees } = body.payment_instruction
          return account.payments_receivable
            ? capture(Object.assign(order, { isPaidAtOnce: disbursement_mode === 'INSTANT', fees }))
            : refused('PAYEE_ACCOUNT_RESTRICTED')
        }
        order.place = 'with the buyer'
        return { status: 204 }
      },
    ],
    [
      /^POST .*\/captures\/([\w-]+)\/refund$/,
      (_, id) => {
        const order = orderOf(id)
        if (order && id?.startsWith('H-')) {
          order.partByHand = 'REFUNDED'
          const made = {
            id: `H-${order.id}`,
            status: 'COMPLETED',
            amount: { ...order.amount, value: '1.00' },
          }
          order.refunds.push(made)
          return { body: made }
        }
        if (order?.place === 'examined') capture(order)
        if (order?.place === 'examined') return refused('PENDING_CAPTURE')
        if (order?.place !== 'taken') return refused('REFUND_NOT_ALLOWED')
        const issue = oneOf('', 'REFUND_FAILED_INSUFFICIENT_FUNDS')
        order.keepsMoney = issue !== ''
        return issue ? refused(issue) : refund(order)
      },
    ],
    [
      /^GET .*\/captures\/([\w-]+)$/,
      (_, id) => {
        const order = orderOf(id) as PlayedOrder
        if (order.place === 'examined') return capture(order)
        const status = { taken: 'COMPLETED', refunded: 'REFUNDED' }[order.place as string] ?? 'DECLINED'
        return { body: { id, status, amount: order.amount } }
      },
    ],
    [
      /^GET .*\/authorizations\/([\w-]+)$/,
      (_, id) => ({ body: { id, status: reservationOf(orderOf(id) as PlayedOrder) } }),
    ],
    [/^GET .*\/refunds\/([\w-]+)$/, (_, id) => refund(orderOf(id) as PlayedOrder, id)],
    [
      /^POST .*\/referenced-payouts-items$/,
      ({ reference_id }) => {
        const order = orderOf(reference_id)
        if (order?.place !== 'taken' || order.isPaidOut) return refused('REFERENCE_NOT_PAYABLE')
        order.payouts++
        return payout(order)
      },
    ],
    [/^GET .*\/referenced-payouts-items\/([\w-]+)$/, (_, id) => payout(orderOf(id) as PlayedOrder)],
    [
      /^\w+ \/link\/(\w+)$/,
      (_, id) => {
        const seller = sellers.find(({ merchantId }) => merchantId === id)
        if (seller) seller.isLinked = true
        return { leadsTo: `${seller?.back}?merchantIdInPayPal=${id}` }
      },
    ],
    [
      /^\w+ \/pay\?token=(\w+)$/,
      (_, id) => {
        const order = orderOf(id)
        if (order?.status === 'CREATED') order.status = 'APPROVED'
        return { leadsTo: `${order?.back}?token=${id}` }
      },
    ],
  ]

  function play(request: string, text: string): Answer {
    const [pattern, run] = plays.find(([form]) => form.test(request)) ?? []
    if (!pattern || !run) return { status: 404, body: { name: `unknown: ${request}` } }
    const issue = faults.refusals[/\w+$/.exec(request)?.[0] ?? '']
    if (issue) return refused(issue)
    // A seller can hide his payments, but not the marketplace's own orders.
    if (faults.hidesBy && /^GET .*\/payments\//.test(request)) return { status: faults.hidesBy, body: {} }
    const body = text.startsWith('{') ? JSON.parse(text) : {}
    return run(body, ...(pattern.exec(request) ?? []).slice(1))
  }

  const server = createServer(async (request, response) => {
    const text = String(Buffer.concat(await request.toArray()))
    const asked = `${request.method} ${request.url}`
    const key = request.headers['paypal-request-id']
    // For these a marketplace has to name the seller.
    const lacksSeller = /\/(void|refund)$/.test(asked) && !request.headers['paypal-auth-assertion']
    if (beforeLook && asked.startsWith('GET')) {
      const meanwhile = beforeLook()
      beforeLook = undefined
      await meanwhile
    }
    const isOfMoney = /^POST \/v[12]\/(checkout|payments)/.test(asked)
    const answer =
      answers.get(`${asked} ${key}`) ??
      (isOfMoney && (!key || lacksSeller) ? refused('PERMISSION_DENIED') : play(asked, text))
    const { status = answer.leadsTo ? 302 : 200, body, leadsTo } = answer
    if (key && status < 300) answers.set(`${asked} ${key}`, answer)
    const hasHeard = asked.endsWith('/capture') && heardOfTaking
    if (hasHeard) {
      heardOfTaking = undefined
      hasHeard()
    }
    if (hasHeard || (key && Math.random() < faults.lostAnswers)) return response.destroy()
    response.writeHead(status, leadsTo ? { Location: leadsTo } : {}).end(body && JSON.stringify(body))
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`

  const settings: PayPalSettings = {
    clientId: 'client',
    clientSecret: 'secret',
    partnerId: 'PARTNER',
    apiUrl: url,
  }
  /** The same settings as environment variables, for a back end that is a process of its own. */
  const variables = {
    PAYPAL_CLIENT_ID: settings.clientId,
    PAYPAL_CLIENT_SECRET: settings.clientSecret,
    PAYPAL_PARTNER_ID: settings.partnerId,
    PAYPAL_API_URL: url,
  }
  /** Resolves when money is taken next. The answer that would tell the back end so gets lost. */
  const nextTaking = () =>
    new Promise<void>((resolve) => {
      heardOfTaking = resolve
    })
  /** Does `work` while the back end's next look at something is on its way. */
  const duringNextLook = (work: () => Promise<unknown>) => {
    beforeLook = work
  }
  function moneyOf(id: string) {
    const { place, isPaidOut } = orders.get(id) ?? {}
    return place === 'taken' && isPaidOut ? 'taken and paid out' : place
  }
  return {
    faults,
    settings,
    variables,
    orders,
    moneyOf,
    nextTaking,
    duringNextLook,
    account,
    close: () => server.close(),
  }
}
