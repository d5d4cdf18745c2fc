import type { Route } from '../http/router'
import { backToAppPage, wayBack } from '../pages/backToApp'
import { emblem } from '../pages/emblems'
import { html } from '../pages/html'
import { notFoundPage, page } from '../pages/page'
import { offersPayPal } from '../providers'
import { CANCELLED_PATH } from './payments'

const LEFT = 'You have left PayPal'

/**
 * A return is only a hint: the app asks what was linked or approved. The page does not tell, since anybody can be sent
 * its address as a proof.
 */
const returnPage = (name: string): Route => ({
  method: 'GET',
  path: `/${name}`,
  handle: ({ url }, { settings }) =>
    offersPayPal(settings)
      ? backToAppPage(settings, LEFT, `tolvane://${name}${url.search}`, 'door')
      : notFoundPage(),
})

/** Where PayPal's pages, and the stand-in's, send people back to. */
export const payPalReturnRoutes: Route[] = [
  returnPage('return_connect'),
  returnPage('return_create_order'),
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
