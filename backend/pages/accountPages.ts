import { z } from 'zod'
import { PASSWORD_MIN_LENGTH } from '../../contract/account'
import { endLinksOf, LINK_LIFE, type LinkPurpose, personOfLink } from '../accounts/accountLinks'
import { markAddressVerified } from '../accounts/emailAddresses'
import { closeAccount } from '../accounts/leaving'
import { hashPassword } from '../accounts/passwordHash'
import { newPassword, setPassword } from '../accounts/passwords'
import type { Context, Services } from '../context'
import type { Reply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { endSessionsOf } from '../people/sessions'
import { type Emblem, emblem } from './emblems'
import { type Html, html } from './html'
import { page } from './page'

type Step = (context: Context, personId: string) => Promise<unknown>

/** The page behind a link in a mail or SMS. */
interface LinkPage {
  emblem: Emblem
  title: string
  /** `account` is the address or number by which the person knows their account. */
  form(account: string): Html
  /** Reads the posted form, outside any transaction. A text says what is wrong with it. */
  stepOf(request: Request): Promise<Step | string>
  done: { title: string; text: string }
}

const PAGES: Record<LinkPurpose, LinkPage> = {
  'verify-email': {
    emblem: 'mail',
    title: 'Confirm your e-mail address',
    form: (account) => html`
      <p>Is <strong>${account}</strong> the address of your Tolvane account?</p>
      <button>Yes, confirm it</button>
      <p class="quiet">If you never gave it to Tolvane, simply close this page.</p>`,
    stepOf: async () => markAddressVerified,
    done: {
      title: 'Address confirmed',
      text: 'Thank you! Your profile now shows that your e-mail is verified.',
    },
  },

  'reset-password': {
    emblem: 'lock',
    title: 'Choose a new password',
    form: (account) => html`
      <p><strong>${account}</strong></p>
      <input hidden readonly autocomplete="username" value="${account}">
      <label for="password">New password</label>
      <input id="password" name="password" type="password" autocomplete="new-password" required
        minlength="${PASSWORD_MIN_LENGTH}" placeholder="At least ${PASSWORD_MIN_LENGTH} characters">
      <button>Save password</button>
      <p class="quiet">You will be logged out on all your devices.</p>`,
    async stepOf(request) {
      const form = z.object({ password: newPassword }).safeParse(await request.form())
      if (!form.success) return `Your password needs at least ${PASSWORD_MIN_LENGTH} characters.`
      const hash = await hashPassword(form.data.password)
      return async (context, personId) => {
        await setPassword(context, personId, hash)
        await endSessionsOf(context, personId)
        // Who follows this link has read the mail.
        await markAddressVerified(context, personId)
      }
    },
    done: { title: 'Password saved', text: 'You can log in with your new password now.' },
  },

  'close-account': {
    emblem: 'door',
    title: 'Leave forever?',
    form: (account) => html`
      <p>This closes the account of <strong>${account}</strong>. Your shop, listings, followers and chats
        will be lost, and it cannot be undone.</p>
      <button>Close my account</button>
      <a class="button secondary" href="/">Keep my account</a>`,
    stepOf: async () => closeAccount,
    done: { title: 'Your account is closed', text: 'Thank you for having been a part of Tolvane.' },
  },
}

const openApp = html`<a class="button" href="/">Open Tolvane</a>`

const endedPage = () =>
  page(
    'This link has ended',
    html`<p>A link works once, within ${LINK_LIFE}. You can ask for a new one in the app.</p>${openApp}`,
    410,
    emblem('clock'),
  )

async function askPage(services: Services, personId: string, linkPage: LinkPage, problem?: string) {
  const { email, username } = await services.transaction(({ records }) =>
    records.require('priv_user', personId),
  )
  return page(
    linkPage.title,
    html`
      ${problem && html`<p class="problem" role="alert">${problem}</p>`}
      <form method="post">${linkPage.form(email || `+${username}`)}</form>`,
    problem ? 400 : 200,
    emblem(linkPage.emblem),
  )
}

/** Opening a page changes nothing, because mail scanners open links. The step runs on the press. */
async function answer(
  purpose: LinkPurpose,
  isPress: boolean,
  request: Request,
  services: Services,
): Promise<Reply> {
  const linkPage = PAGES[purpose]
  const { code = '' } = request.params
  const personId = await personOfLink(services.database, purpose, code)
  if (!personId) return endedPage()
  const step = isPress ? await linkPage.stepOf(request) : undefined
  if (typeof step !== 'function') return askPage(services, personId, linkPage, step)

  return services.transaction(async (context) => {
    // Of two presses at once only one may count.
    if (!(await personOfLink(context, purpose, code))) return endedPage()
    await endLinksOf(context, personId, purpose)
    await step(context, personId)
    return page(linkPage.done.title, html`<p>${linkPage.done.text}</p>${openApp}`, 200, emblem('check'))
  }, personId)
}

export const accountPageRoutes = (Object.keys(PAGES) as LinkPurpose[]).flatMap((purpose) =>
  (['GET', 'POST'] as const).map(
    (method): Route => ({
      method,
      path: `/${purpose}/:code`,
      handle: (request, services) => answer(purpose, method === 'POST', request, services),
    }),
  ),
)
