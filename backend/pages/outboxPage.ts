import { jsonReply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { readOutbox } from '../notices/outbox'
import { html } from './html'
import { page } from './page'

const KIND_NAMES = { mail: 'E-mail', sms: 'SMS', push: 'Push' }

const receiverOf = ({ url }: Request) => url.searchParams.get('to')?.trim() ?? ''

const withLiveLinks = (text: string) =>
  text
    .split(/(https?:\/\/\S+)/)
    .map((piece, index) => (index % 2 ? html`<a href="${piece}">${piece}</a>` : piece))

/** What would have been sent, for whoever tries the app out. */
export const outboxRoutes: Route[] = [
  {
    method: 'GET',
    path: '/outbox',
    testersOnly: true,
    async handle(request, { database }) {
      const entries = (await readOutbox(database, receiverOf(request))).map(
        ({ kind, receiver, subject, text, created_at }) => html`
          <article>
            <div class="quiet">
              <span class="chip">${KIND_NAMES[kind]}</span>
              to <a href="?to=${encodeURIComponent(receiver)}">${receiver}</a> · ${created_at.toLocaleString('en-GB')}
            </div>
            ${subject && html`<p><strong>${subject}</strong></p>`}
            <p class="lines">${withLiveLinks(text)}</p>
          </article>`,
      )
      return page(
        'Outbox',
        html`
          <p class="quiet">In development no e-mail, SMS or push leaves this machine. They land here, newest first.</p>
          <form>
            <label for="to">Receiver</label>
            <input id="to" name="to" type="search" value="${receiverOf(request)}" placeholder="Address or phone number">
            <button>Show latest</button>
          </form>
          ${entries.length > 0 ? entries : html`<article class="quiet">Nothing has been sent yet.</article>`}`,
      )
    },
  },
  {
    method: 'GET',
    path: '/outbox.json',
    testersOnly: true,
    handle: async (request, { database }) => jsonReply(await readOutbox(database, receiverOf(request))),
  },
]
