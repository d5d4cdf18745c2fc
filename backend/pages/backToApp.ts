import type { RunningSettings } from '../context'
import type { Reply } from '../http/reply'
import { type Emblem, emblem } from './emblems'
import { html } from './html'
import { page } from './page'

/**
 * A button that leads back to the app. It closes this tab where the app has opened it; elsewhere it opens the app, by
 * its scheme or by its page. With `origins`, the app that waits at one of them is sent the address as soon as the page
 * loads.
 */
export const wayBack = (label: string, address?: string, origins: readonly string[] = []) =>
  html`<a class="button${!address && ' secondary'}" href="${address ?? 'tolvane://'}" data-way-back="${origins.join(' ')}">${label}</a>`

/**
 * The end of a visit: hands the address to the waiting app. The browser delivers the message only if the window
 * that opened this one is at one of the app's origins.
 */
export function backToAppPage(
  { publicUrl, appOrigins = [] }: RunningSettings,
  title: string,
  address: string,
  picture: Emblem = 'check',
): Reply {
  const origins = [publicUrl, ...appOrigins].map((root) => new URL(root).origin)
  return page(
    title,
    html`
      <p>You are on your way back to the app.</p>
      ${wayBack('Back to Tolvane', address, origins)}`,
    200,
    emblem(picture),
  )
}
