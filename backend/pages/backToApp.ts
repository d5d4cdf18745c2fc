import type { RunningSettings } from '../context'
import type { Reply } from '../http/reply'
import { emblem } from './emblems'
import { html } from './html'
import { page } from './page'

/**
 * Closes a tab that the app has opened. Elsewhere the app's scheme leads back, and where no app answers to that,
 * the app's own page does.
 */
export const wayBack = (label: string, address?: string) => html`
  <a class="button${!address && ' secondary'}" id="back" href="${address ?? 'tolvane://'}">${label}</a>
  <script>
    function goBack() {
      if (window.opener && !opener.closed) return close()
      location.href = document.getElementById('back').href
      setTimeout(() => document.hidden || location.replace('/'), 1500)
    }
    document.getElementById('back').onclick = () => (goBack(), false)
  </script>`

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
      ${wayBack('Back to Tolvane', address)}
      <script data-origins="${origins.join(' ')}">
        const { href: url } = document.getElementById('back')
        const origins = new Set([location.origin, ...document.currentScript.dataset.origins.split(' ')])
        if (window.opener) for (const origin of origins) opener.postMessage({ url }, origin)
        else goBack()
      </script>`,
    200,
    emblem('check'),
  )
}
