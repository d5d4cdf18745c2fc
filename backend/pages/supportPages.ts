import { jsonReply, redirect } from '../http/reply'
import type { Route } from '../http/router'
import { html } from './html'
import { legalTexts } from './legalTexts'
import { notFoundPage, page } from './page'

const SUPPORT_ROOT = '/uk/support/'

const contents = () =>
  page(
    'Terms and policies',
    html`${Object.entries(legalTexts).map(
      ([name, { title, summary }]) =>
        html`<h2><a href="${SUPPORT_ROOT}${name}">${title}</a></h2><p>${summary}</p>`,
    )}`,
  )

function legalPage(name: string) {
  const text = Object.hasOwn(legalTexts, name) ? legalTexts[name] : undefined
  if (!text) return notFoundPage()
  return page(
    text.title,
    html`<p>${text.summary}</p>
      ${Object.entries(text.sections).map(([heading, words]) => html`<h2>${heading}</h2><p>${words}</p>`)}
      <a class="button secondary" href="${SUPPORT_ROOT}">All terms and policies</a>`,
  )
}

const downloadPage = () =>
  page(
    'Buy and sell with your neighbours',
    html`<p>Find good things round the corner, and a new home for what you no longer need.</p>
      <a class="button" href="/">Open Tolvane</a>
      <a class="button secondary" href="tolvane://feed">I have the app already</a>
      <h2>Keep it on your phone</h2>
      <p>Open Tolvane, then choose “Add to Home Screen” in your browser’s menu or share sheet.</p>`,
  )

export const supportRoutes: Route[] = [
  { method: 'GET', path: '/download', handle: downloadPage },
  { method: 'GET', path: '/uk/support', handle: () => redirect(SUPPORT_ROOT) },
  { method: 'GET', path: SUPPORT_ROOT, handle: contents },
  { method: 'GET', path: `${SUPPORT_ROOT}:name`, handle: ({ params }) => legalPage(params.name ?? '') },
  // The app asks for a person's id in an outside support chat, and this back end has none.
  { method: 'GET', path: '/users', handle: () => jsonReply({}) },
]
