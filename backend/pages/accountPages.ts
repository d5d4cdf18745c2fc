import { z } from 'zod'
import { PASSWORD_MIN_LENGTH } from '../../contract/people/account'
import { SUPPORT_USER_NAME } from '../../contract/people/nameRules'
import { ErrorCode } from '../../contract/wire/errors'
import { endUsedLink, findLink, LINK_LIFE, type Link, type LinkPurpose } from '../accounts/accountLinks'
import { demandProof, type Proof, proofOf } from '../accounts/accountProof'
import {
  addressOf,
  markAddressVerified,
  ownerOfAddress,
  returnTo,
  textOwner,
} from '../accounts/emailAddresses'
import { noteLogin } from '../accounts/knownNetworks'
import { closeAccount } from '../accounts/leaving'
import { hashAnother, newPassword, setPassword, typedPassword } from '../accounts/passwords'
import { sendCode } from '../accounts/phoneCodes'
import { tellOfThrowOut, throwOut } from '../accounts/takingBack'
import { transactCall } from '../api/answerCall'
import type { Access, Call } from '../api/call'
import type { Services } from '../context'
import type { Reply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { payeesOfUnsent } from '../payPal/accounts'
import { hasJustLoggedIn } from '../people/sessions'
import { checked, Refusal, tellThePerson } from '../refusals'
import { type Emblem, emblem } from './emblems'
import { type Html, html } from './html'
import { page } from './page'

const form = z.object({ password: typedPassword.default(''), proof: typedPassword.default('') })
type Form = z.infer<typeof form>

const PROOF_FIELDS: Record<Proof['kind'], Html> = {
  password: html`
    <label for="proof">The account’s password</label>
    <input id="proof" name="proof" type="password" autocomplete="current-password" required>`,
  code: html`
    <label for="proof">Your code (leave it empty to get a new one)</label>
    <input id="proof" name="proof" inputmode="numeric" autocomplete="one-time-code">`,
}

function placeOf(receiver: string) {
  if (receiver.includes('@')) return 'former address'
  return /^\d+$/.test(receiver) ? 'phone' : `chat with ${SUPPORT_USER_NAME}, in the app’s inbox`
}

const linkHasEnded = () => tellThePerson('This link has ended. Please ask for a new one in the app.')

/** The page behind a link in a mail or SMS. */
interface LinkPage {
  emblem: Emblem
  title: string
  /**
   * `account` is the address or number by which the person knows their account, `proofField` asks for what they have to
   * prove it with.
   */
  form(account: string, proofField: Html | false, payees: string[]): Html
  /** What a press of the button does. An answered text tells that the person has been sent a code to go on with. */
  step(call: Call<Access>, link: Link, given: Form): Promise<string | undefined>
  done: { title: string; text: string }
}

const PAGES: Record<LinkPurpose, LinkPage> = {
  'verify-email': {
    emblem: 'mail',
    title: 'Confirm your e-mail address',
    form: (account, proofField) => html`
      <p>Is <strong>${account}</strong> the address of your Tolvane account?</p>
      ${proofField}
      <button>Yes, confirm it</button>
      <p class="quiet">If you never gave it to Tolvane, simply close this page.</p>`,
    // The link only shows that this person reads the mail. The account may still be somebody else's.
    async step(call, { personId, address }, given) {
      // This link may have gone to the former address.
      const { email } = await call.records.require('priv_user', personId)
      if (email !== address) throw linkHasEnded()
      const proof = await proofOf(call, personId)
      if (proof.kind === 'code' && !given.proof) {
        // A thief with an old session could read a code in the app, but cannot log in. A former address that is no longer
        // asked has been told of the change, and its owner may have no other way to log in.
        const isWatched = !!(await addressOf(call, personId)) || (await hasJustLoggedIn(call, personId))
        if (proof.receivers.includes(personId) && !isWatched)
          throw tellThePerson(
            'Please log out of the app, log in again, and then press this button once more.',
          )
        for (const receiver of proof.receivers) await sendCode(call, receiver)
        const isStuck = proof.receivers.every((receiver) => receiver.includes('@'))
        const wayOut = isStuck ? ' If you can no longer read it, ask for this mail again in a month.' : ''
        return `We have sent a code to the account’s ${proof.receivers.map(placeOf).join(' and ')}.${wayOut}`
      }
      await demandProof(call, personId, proof, given.proof)
      await markAddressVerified(call, personId)
    },
    done: {
      title: 'Address confirmed',
      text: 'Thank you! Your profile now shows that your e-mail is verified.',
    },
  },

  'reset-password': {
    emblem: 'lock',
    title: 'Choose a new password',
    form: (account, _, payees) => html`
      <p><strong>${account}</strong></p>
      ${
        payees.length > 0 &&
        html`<p class="problem">Money for what you have yet to hand over or to send goes to the PayPal account
          <strong>${payees.join(', ')}</strong>. If that is not yours, cancel those deals, and hand nothing over.</p>`
      }
      <input hidden readonly autocomplete="username" value="${account}">
      <label for="password">New password</label>
      <input id="password" name="password" type="password" autocomplete="new-password" required
        minlength="${PASSWORD_MIN_LENGTH}" placeholder="At least ${PASSWORD_MIN_LENGTH} characters">
      <button>Save password</button>
      <p class="quiet">Please choose one that you have never used before. You will be logged out on all your devices, and
        then log in with this address. If you sell by PayPal, please link your account again afterwards.</p>`,
    async step(call, { personId, address }, { password }) {
      if (!newPassword.safeParse(password).success)
        throw tellThePerson(`Your password needs at least ${PASSWORD_MIN_LENGTH} characters.`)
      const hash = await hashAnother(call, personId, password)
      const own = await ownerOfAddress(call, address)
      if (own?.personId !== personId) throw linkHasEnded()
      // Who follows this link reads the mail to the address.
      await returnTo(call, own)
      await markAddressVerified(call, personId)
      await throwOut(call, personId)
      await setPassword(call, personId, hash)
      // Whoever logs in by number or Google would never notice a password that somebody else has chosen in their mailbox.
      await tellOfThrowOut(
        call,
        personId,
        `A new password was chosen by a link that we had mailed to ${address}. If that was not you, somebody reads your ` +
          'mails: please secure your mailbox, then log out and choose "Forgot password".',
      )
      const { username } = await call.records.require('priv_user', personId)
      await textOwner(
        call,
        username,
        'A new password was just chosen by mail for the Tolvane account of this number',
      )
      // From this network they can log in, however many wrong passwords are tried in others.
      await noteLogin(call, personId, call.network)
    },
    done: { title: 'Password saved', text: 'You can log in with your new password now.' },
  },

  'close-account': {
    emblem: 'door',
    title: 'Leave forever?',
    form: (account) => html`
      <p>This closes the account of <strong>${account}</strong>. Your shop, listings, followers and chats
        will be lost, and it cannot be undone.</p>
      <p>If you sell: buyers who have paid by PayPal get their money back, unless you have marked the parcel as shipped or
        they have confirmed the exchange. So wait for them to do that first.</p>
      <p>If you have paid by PayPal, or offered to, for something that you do not have yet, cancel that first, and wait
        until the money is back. We cannot write to you afterwards.</p>
      <button>Close my account</button>
      <a class="button secondary" href="/">Keep my account</a>`,
    step: async (call, { personId }) => void (await closeAccount(call, personId)),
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

interface Answer {
  problem?: string
  news?: string
  /** The person has a code, or had one to try. */
  hasCode?: boolean
}

async function askPage(
  services: Services,
  { personId, address }: Link,
  purpose: LinkPurpose,
  { problem, news, hasCode }: Answer = {},
) {
  const linkPage = PAGES[purpose]
  const fields = await services.transaction(async (context) => {
    const { kind } = await proofOf(context, personId)
    return linkPage.form(
      address.includes('@') ? address : `+${address}`,
      (kind === 'password' || hasCode === true) && PROOF_FIELDS[kind],
      await payeesOfUnsent(context, personId),
    )
  })
  return page(
    linkPage.title,
    html`
      ${problem && html`<p class="problem" role="alert">${problem}</p>`}
      ${news && html`<p role="status">${news}</p>`}
      <form method="post">${fields}</form>`,
    problem ? 400 : 200,
    emblem(linkPage.emblem),
  )
}

const problemOf = ({ code, message }: Refusal) =>
  code === ErrorCode.TellThePerson ? message : 'That is not right, or was tried too often.'

/** Opening a page changes nothing, because mail scanners open links. The step runs on the press. */
async function answer(
  purpose: LinkPurpose,
  isPress: boolean,
  request: Request,
  services: Services,
): Promise<Reply> {
  const { step, done } = PAGES[purpose]
  const { code = '' } = request.params
  const link = await findLink(services.database, purpose, code)
  if (!link) return endedPage()
  if (!isPress) return askPage(services, link, purpose)

  const given = checked(form, await request.form())
  const outcome = await transactCall(
    services,
    { caller: undefined, network: request.network },
    async (call) => {
      // Of two presses at once only one may count.
      if (!(await findLink(call, purpose, code))) return endedPage()
      const news = await step(call, link, given)
      if (news) return news
      await endUsedLink(call, purpose, link)
      return page(done.title, html`<p>${done.text}</p>${openApp}`, 200, emblem('check'))
    },
  )
  if (outcome instanceof Refusal) {
    const answer = { problem: problemOf(outcome), hasCode: given.proof !== '' }
    return askPage(services, link, purpose, answer)
  }
  if (typeof outcome !== 'string') return outcome
  return askPage(services, link, purpose, { news: outcome, hasCode: true })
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
