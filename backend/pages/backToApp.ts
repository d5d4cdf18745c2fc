import type { RunningSettings } from '../context'
import type { Reply } from '../http/reply'
import { emblem } from './emblems'
import { html } from './html'
import { page } from './page'

/**
 * The end of a visit: hands the address to the waiting app. The browser delivers the message only if the window
 * that opened this one is at one of the app's origins.
 */
export function backToAppPage(
  { publicUrl, appOrigins = [] }: RunningSettings,
  title: string,
  address: string,
): Reply {
  const origins = [publicUrl, ...appOrigins].map((root) => new URL(root).origin)
  return page(
    title,
    html`
      <p>You are on your way back to the app.</p>
      <a class="button" id="back" href="${address}" data-origins="${origins.join(' ')}">Back to Tolvane</a>
      <script>
        const { href: url, dataset } = document.getElementById('back')
        const origins = new Set([location.origin, ...dataset.origins.split(' ')])
        if (window.opener) for (const origin of origins) opener.postMessage({ url }, origin)
        else location.replace(url)
      </script>`,
    200,
    emblem('check'),
  )
}
