import type { Services } from '../context'
import type { Request, Route } from '../http/router'
import { logFailure } from '../log'
import { backToAppPage, wayBack } from '../pages/backToApp'
import type { Emblem } from '../pages/emblems'
import { html } from '../pages/html'
import { notFoundPage, page } from '../pages/page'
import { offersPayPal } from '../providers'
import { Refusal } from '../refusals'
import { findOrder } from './orderRows'
import { CANCELLED_PATH, payForQuestion, reserveApproved } from './payments'

/** A return is only a hint: the app asks what was linked or approved. */
const returnPage = (
  name: string,
  findOutcome: (services: Services, request: Request) => Promise<[title: string, picture?: Emblem]>,
): Route => ({
  method: 'GET',
  path: `/${name}`,
  async handle(request, services) {
    if (!offersPayPal(services.settings)) return notFoundPage()
    const [title, picture] = await findOutcome(services, request)
    return backToAppPage(services.settings, title, `tolvane://${name}${request.url.search}`, picture)
  },
})

/** Where PayPal's pages, and the stand-in's, send people back to. */
export const payPalReturnRoutes: Route[] = [
  returnPage('return_connect', async () => ['Linking your account']),
  returnPage('return_create_order', async (services, { url, network }) => {
    const id = url.searchParams.get('token') ?? ''
    const made = await findOrder(services.database, id)
    if (made?.state === 'created')
      await payForQuestion(services, made.buyer_id, network)
        .then(() => reserveApproved(services, id))
        .catch((error) => error instanceof Refusal || logFailure('A return from PayPal', error))
    const order = await findOrder(services.database, id)
    const isApproved = order && ['approved', 'held', 'paid'].includes(order.state)
    return isApproved ? ['Payment approved'] : ['Not approved yet', 'clock']
  }),
  {
    method: 'GET',
    path: `/${CANCELLED_PATH}`,
    handle: () =>
      page(
        'Nothing was paid',
        html`<p>You have left PayPal without approving the payment.</p>${wayBack('Back to Tolvane')}`,
      ),
  },
]
