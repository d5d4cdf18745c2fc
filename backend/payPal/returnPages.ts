import type { Services } from '../context'
import type { Request, Route } from '../http/router'
import { logFailure } from '../log'
import { backToAppPage, wayBack } from '../pages/backToApp'
import { html } from '../pages/html'
import { notFoundPage, page } from '../pages/page'
import { offersPayPal } from '../providers'
import { CANCELLED_PATH, reserveApproved } from './payments'

/** A return is only a hint: the app asks what was linked or approved. */
const returnPage = (
  name: string,
  title: string,
  prepare?: (services: Services, request: Request) => Promise<unknown>,
): Route => ({
  method: 'GET',
  path: `/${name}`,
  async handle(request, services) {
    if (!offersPayPal(services.settings)) return notFoundPage()
    await prepare?.(services, request).catch((error) => logFailure('A return from PayPal', error))
    return backToAppPage(services.settings, title, `tolvane://${name}${request.url.search}`)
  },
})

/** Where PayPal's pages, and the stand-in's, send people back to. */
export const payPalReturnRoutes: Route[] = [
  returnPage('return_connect', 'Account linked'),
  returnPage('return_create_order', 'Payment approved', (services, { url }) =>
    reserveApproved(services, url.searchParams.get('token') ?? ''),
  ),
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
