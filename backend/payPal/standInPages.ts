import { z } from 'zod'
import type { RecordOf } from '../../contract/records'
import { emailAddress } from '../accounts/emailAddresses'
import { assetUrl } from '../assets/assets'
import type { Context } from '../context'
import { type Reply, redirect } from '../http/reply'
import type { Request, Route } from '../http/router'
import { formatPrice } from '../listings/prices'
import { wayBack } from '../pages/backToApp'
import { emblem } from '../pages/emblems'
import { html } from '../pages/html'
import { notFoundPage, page } from '../pages/page'
import { digestOf } from '../secrets'
import { findOnboarding, finishOnboarding } from './accounts'
import { findOrder, type Order } from './orderRows'
import { approveOrder, CONNECT_PATH, ORDER_PATH } from './standIn'

const accountForm = z.object({ email: emailAddress, unverified: z.string().optional() })

const line = z.string().trim().min(1).max(200)
const shippingForm = z.object({ name: line, street: line, town: line, postcode: line })

const notice = html`<p class="quiet"><span class="chip">Stand-in</span> Nothing goes to PayPal, and no money moves.</p>`

const problemOf = (form: unknown, text: string) =>
  form !== undefined && html`<p class="problem" role="alert">${text}</p>`

const field = (name: string, label: string, autocomplete: string) => html`
  <label for="${name}">${label}</label>
  <input id="${name}" name="${name}" autocomplete="${autocomplete}" maxlength="200" required>`

/** `form` is what was posted, if anything was. */
type Visit = (context: Context, request: Request, form: unknown) => Promise<Reply>

const onboarding: Visit = async (context, { params }, form) => {
  const trackingId = params.id ?? ''
  const { data } = accountForm.safeParse(form)
  const finished =
    data &&
    (await finishOnboarding(context, trackingId, { email: data.email, refusesPayments: !!data.unverified }))
  if (finished) return redirect(`/return_connect?merchantIdInPayPal=${finished.merchant_id}`)
  if ((await findOnboarding(context, trackingId))?.merchant_id !== null) return notFoundPage()
  return page(
    'Link your PayPal account',
    html`
      ${notice}
      <p>Buyers can then pay you through Tolvane, in person or with shipping.</p>
      ${problemOf(form, 'Please give a whole e-mail address.')}
      <form method="post">
        <label for="email">E-mail address of the account</label>
        <input id="email" name="email" type="email" autocomplete="email" required>
        <label class="tick"><input type="checkbox" name="unverified"> Make payments to this account fail</label>
        <button>Link account</button>
      </form>
      ${wayBack('Cancel')}`,
    form === undefined ? 200 : 400,
  )
}

function orderPage({ settings }: Context, order: Order, listing: RecordOf<'product'>, form: unknown) {
  const isShipping = order.method === 'shipping'
  const picture = listing.thumbnail ?? listing.firstProductImage
  return page(
    `Pay ${formatPrice(order.amount, order.currency)}`,
    html`
      ${notice}
      <div class="choice still">
        ${picture && html`<img src="${assetUrl(settings, picture.name)}" alt="">`}
        <span><strong>${listing.name}</strong><br>
          <span class="quiet">${isShipping ? 'Shipped to you' : 'Handed over in person'}</span></span>
      </div>
      <p class="quiet">You pay only once the deal is agreed.
        ${!isShipping && 'The money is held until you confirm the exchange.'}</p>
      ${problemOf(form, 'Please give your name and your whole address.')}
      <form method="post">
        ${
          isShipping && [
            field('name', 'Name', 'name'),
            field('street', 'Street and number', 'address-line1'),
            field('town', 'Town', 'address-level2'),
            field('postcode', 'Postcode', 'postal-code'),
          ]
        }
        <button name="approve">Approve</button>
      </form>
      ${wayBack('Cancel')}`,
    form === undefined ? 200 : 400,
  )
}

const approval: Visit = async (context, { params, url }, form) => {
  const order = await findOrder(context, params.id ?? '')
  if (order?.key_digest !== digestOf(url.searchParams.get('key') ?? '')) return notFoundPage()
  const back = redirect(`/return_create_order?token=${order.id}`)
  if (order.state === 'approved') return back
  if (order.state !== 'created') {
    const text = html`<p>It has been paid or withdrawn, so there is nothing to approve.</p>${wayBack('Back to Tolvane')}`
    return page('This order has ended', text, 410, emblem('clock'))
  }
  const to = order.method === 'shipping' ? shippingForm.safeParse(form).data : null
  if (form === undefined || to === undefined)
    return orderPage(context, order, await context.records.require('product', order.product_id), form)
  await approveOrder(
    context,
    order.id,
    to && { name: to.name, address: `${to.street}, ${to.town} ${to.postcode}` },
  )
  return back
}

/** Whoever reaches this page pays without money, so it is for testers only. */
const standIn = (path: string, visit: Visit) =>
  (['GET', 'POST'] as const).map(
    (method): Route => ({
      method,
      path: `/${path}:id`,
      testersOnly: true,
      async handle(request, services) {
        const form = method === 'POST' ? await request.form() : undefined
        return services.transaction((context) => visit(context, request, form))
      },
    }),
  )

/** Plays PayPal in development. */
export const payPalStandInRoutes: Route[] = [
  ...standIn(CONNECT_PATH, onboarding),
  ...standIn(ORDER_PATH, approval),
]
