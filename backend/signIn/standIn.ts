import sharp from 'sharp'
import { z } from 'zod'
import { SOCIAL_PROVIDERS, type SocialProvider } from '../../contract/people/account'
import { emailAddress } from '../accounts/emailAddresses'
import { fullName } from '../accounts/profile'
import type { Services } from '../context'
import { CACHE_FOR_GOOD, type Reply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { backToAppPage } from '../pages/backToApp'
import { html } from '../pages/html'
import { notFoundPage, page } from '../pages/page'
import { digestOf } from '../secrets'
import { answerAddress } from './answer'
import { PROVIDER_NAMES } from './providers'
import { type StandInPerson, signStandInToken, standInSubject } from './standInTokens'

const READY_PEOPLE = [
  { name: 'Jamie Rivers', email: 'jamie.rivers@example.com' },
  { name: 'Noor Aldine', email: 'noor.aldine@example.com' },
]

const personForm = z.object({
  name: fullName.min(1),
  email: z.union([z.literal(''), emailAddress]).default(''),
  verified: z.string().optional(),
})

const photoPath = (name: string) =>
  `signin/photo/${Buffer.from(digestOf(name), 'base64url').readUInt16BE() % 360}`

function choicePage(provider: SocialProvider, problem?: string) {
  const readyPeople = READY_PEOPLE.map(
    ({ name, email }) => html`
      <form method="post">
        <input type="hidden" name="name" value="${name}">
        <input type="hidden" name="email" value="${email}">
        <button class="choice" name="verified" value="on">
          <img src="/${photoPath(name)}" alt=""><span>${name}<br><span class="quiet">${email}</span></span>
        </button>
      </form>`,
  )
  return page(
    `Sign in with ${PROVIDER_NAMES[provider]}`,
    html`
      <p class="quiet"><span class="chip">Stand-in</span> Nothing goes to ${PROVIDER_NAMES[provider]}.</p>
      ${readyPeople}
      <article>
        ${problem && html`<p class="problem" role="alert">${problem}</p>`}
        <form method="post">
          <strong>Or be somebody else</strong>
          <label for="name">Name</label>
          <input id="name" name="name" autocomplete="off" required>
          <label for="email">E-mail address (optional)</label>
          <input id="email" name="email" type="email" autocomplete="off">
          <label class="tick"><input type="checkbox" name="verified" checked> The address is verified</label>
          <button>Continue</button>
        </form>
      </article>`,
    problem ? 400 : 200,
  )
}

async function signIn(provider: SocialProvider, request: Request, { settings, database }: Services) {
  const { data: form } = personForm.safeParse(await request.form())
  if (!form) return choicePage(provider, 'Please give a name, and a whole address or none.')
  const person: StandInPerson = { name: form.name, email: form.email, isEmailVerified: !!form.verified }
  const address = answerAddress(request.url.searchParams.get('state') ?? '', {
    token: await signStandInToken(database, provider, person),
    name: person.name,
    email: person.email,
    ...(provider === 'apple'
      ? { user: standInSubject(person) }
      : { photo: settings.publicUrl + photoPath(person.name) }),
  })
  return backToAppPage(settings, 'Signed in', address)
}

async function photo({ params }: Request): Promise<Reply> {
  const hue = Number(params.hue) || 0
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="400" viewBox="0 0 100 100">
    <rect width="100" height="100" fill="hsl(${hue}, 70%, 86%)"/>
    <g fill="hsl(${hue}, 45%, 52%)"><circle cx="50" cy="40" r="18"/><ellipse cx="50" cy="95" rx="35" ry="32"/></g>
  </svg>`
  return {
    status: 200,
    headers: { 'Content-Type': 'image/jpeg', 'Cache-Control': CACHE_FOR_GOOD },
    body: await sharp(Buffer.from(drawing)).jpeg({ quality: 90 }).toBuffer(),
  }
}

/** Plays the three providers in development, and vouches for whoever is asked for. */
export const signInStandInRoutes: Route[] = [
  {
    method: 'GET',
    path: '/signin/photo/:hue',
    // The app fetches it, and has no password.
    handle: (request, { settings }) => (settings.development ? photo(request) : notFoundPage()),
  },
  ...SOCIAL_PROVIDERS.flatMap((provider): Route[] => {
    const route = { path: `/signin/${provider}`, testersOnly: true } as const
    return [
      { ...route, method: 'GET', handle: () => choicePage(provider) },
      { ...route, method: 'POST', handle: (request, services) => signIn(provider, request, services) },
    ]
  }),
]
