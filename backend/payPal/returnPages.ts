import type { Services } from '../context'
import type { Request, Route } from '../http/router'
import { logFailure } from '../log'
import { backToAppPage, wayBack } from '../pages/backToApp'
import { emblem } from '../pages/emblems'
import { html } from '../pages/html'
import { notFoundPage, page } from '../pages/page'
import { offersPayPal } from '../providers'
import { Refusal } from '../refusals'
import { findOrder } from './orderRows'
import { CANCELLED_PATH, payForQuestion, reserveApproved } from './payments'

const LEFT = 'You have left PayPal'

/**
 * A return is only a hint: the app asks what was linked or approved. The page does not tell, since anybody can be sent
 * its address as a proof.
 */
const returnPage = (
  name: string,
  takeNote: (services: Services, request: Request) => Promise<unknown> = async () => {},
): Route => ({
  method: 'GET',
  path: `/${name}`,
  async handle(request, services) {
    if (!offersPayPal(services.settings)) return notFoundPage()
    await takeNote(services, request)
    return backToAppPage(services.settings, LEFT, `tolvane://${name}${request.url.search}`, 'door')
  },
})

/** Where PayPal's pages, and the stand-in's, send people back to. */
export const payPalReturnRoutes: Route[] = [
  returnPage('return_connect'),
  returnPage('return_create_order', async (services, { url, network }) => {
    const id = url.searchParams.get('token') ?? ''
    const made = await findOrder(services.database, id)
    if (made?.state === 'created')
      await payForQuestion(services, made.buyer_id, network)
        .then(() => reserveApproved(services, id))
        .catch((error) => error instanceof Refusal || logFailure('A return from PayPal', error))
  }),
  {
    method: 'GET',
    path: `/${CANCELLED_PATH}`,
    handle: () =>
      page(
        LEFT,
        html`<p>Your chat tells what was paid.</p>${wayBack('Back to Tolvane')}`,
        200,
        emblem('door'),
      ),
  },
]
