import type { Route } from '../http/router'

/** What the pages do, found by their markup: the content policy lets no script run inside a page. */
const script = `
// The browser shows the answer to the last press, and a link that works once refuses the second.
let isSent = false
addEventListener('pageshow', ({ persisted }) => persisted && (isSent = false))
addEventListener('submit', (event) => (isSent ? event.preventDefault() : (isSent = true)))

const link = document.querySelector('[data-way-back]')
// At the end of a visit the address names who may be waiting.
const origins = link?.dataset.wayBack.split(' ').filter(Boolean) ?? []
const elsewhere = origins.find((origin) => origin !== location.origin)
// An app on another origin is out of earshot from here, so a page of its own takes the answer to it. One that the browser
// has ended meanwhile begins anew with the answer.
const lastResort = elsewhere ? elsewhere + '/return.html#' + link.href : '/#return=' + encodeURIComponent(link?.href)

function goBack() {
  if (window.opener && !opener.closed) {
    // An app that still waited has closed this page by now. One that was loaded anew is told so.
    if (origins.length > 0) opener.location = lastResort
    return close()
  }
  // A page on the way may have cut the tie to the app, which still waits in another window.
  let isHeard = false
  const visits = new BroadcastChannel('visits')
  visits.onmessage = () => {
    isHeard = true
    link.replaceWith('You can close this page now, and go on in the app.')
    close()
  }
  visits.postMessage({ url: link.href })
  location.href = link.href
  setTimeout(() => document.hidden || isHeard || location.replace(lastResort), 1500)
}

link?.addEventListener('click', (event) => {
  event.preventDefault()
  goBack()
})

if (origins.length > 0 && !window.opener) goBack()
else if (origins.length > 0)
  for (const origin of new Set([location.origin, ...origins])) opener.postMessage({ url: link.href }, origin)
`

export const PAGE_SCRIPT_PATH = '/page.js'

export const pageScriptRoute: Route = {
  method: 'GET',
  path: PAGE_SCRIPT_PATH,
  handle: () => ({
    status: 200,
    headers: { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'no-cache' },
    body: script,
  }),
}
