import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { SOCIAL_PROVIDERS, type SocialProvider } from '../../contract/people/account'
import { ownAddress } from '../../testing/accounts'
import { openSignInProviders } from '../../testing/outside/signInProviders'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { stranger } from '../../testing/people'
import type { Backend } from '../startBackend'

let providers: Awaited<ReturnType<typeof openSignInProviders>>
let backend: Backend

beforeAll(async () => {
  providers = await openSignInProviders()
  backend = await startTestBackend({ development: false, ...providers.settings })
})

afterAll(async () => {
  await backend.stop()
  providers.close()
})

beforeEach(() => {
  Object.assign(providers.next, { email: ownAddress(), cancels: false, isDown: false })
})

interface Visit {
  url: string
  /** The fields of a form that one site makes the browser post to another. */
  form?: Record<string, string>
}

/** As much of a browser as a sign-in needs: redirects, posted forms, and cookies that know where they belong. */
class Browser {
  private cookies: { origin: string; path: string; pair: string; isLax: boolean }[] = []

  private async open({ url, form }: Visit) {
    const { origin, pathname } = new URL(url)
    const sent = this.cookies.filter(
      (cookie) => cookie.origin === origin && pathname.startsWith(cookie.path) && !(form && cookie.isLax),
    )
    const response = await fetch(url, {
      redirect: 'manual',
      headers: { Cookie: sent.map(({ pair }) => pair).join('; ') },
      ...(form && { method: 'POST', body: new URLSearchParams(form) }),
    })
    for (const cookie of response.headers.getSetCookie()) {
      const path = /path=([^;]+)/i.exec(cookie)?.[1] ?? '/'
      this.cookies.unshift({
        origin,
        path,
        pair: cookie.split(';')[0] ?? '',
        isLax: !/samesite=none; secure/i.test(cookie),
      })
    }
    return response
  }

  /** Where the visit goes on, or the page at which it ends. */
  private async step(visit: Visit): Promise<Visit | string> {
    const response = await this.open(visit)
    const location = response.headers.get('Location')
    if (location) return { url: new URL(location, visit.url).href }
    const page = await response.text()
    const action = /<form method="post" action="([^"]+)/.exec(page)?.[1]
    if (!action) return page
    const fields = page.matchAll(/name="(\w+)" value="([^"]*)"/g)
    return { url: action, form: Object.fromEntries([...fields].map(([, name, value]) => [name, value])) }
  }

  /** Up to the moment at which the provider sends the person back. */
  async visitProvider(provider: SocialProvider): Promise<Visit> {
    let next: Visit | string = { url: `${backend.url}signin/${provider}?state=of-the-app` }
    while (typeof next !== 'string') {
      next = await this.step(next)
      if (typeof next !== 'string' && next.url.startsWith(backend.url)) return next
    }
    throw new Error(`The visit ended at ${next}`)
  }

  /** What the page hands to the app. */
  async comeBack(visit: Visit) {
    const page = String(await this.step(visit))
    const address = /tolvane:\/\/return_signin\?([^"]*)/.exec(page)?.[1]?.replaceAll('&#38;', '&')
    return Object.fromEntries(new URLSearchParams(address))
  }
}

const APPLES_FIRST_VISIT = { user: '{"name":{"firstName":"Ada","lastName":"Lovelace"}}' }

test.each(SOCIAL_PROVIDERS)('who signs in with %s comes back with a token that logs in', async (type) => {
  const { email } = providers.next
  const browser = new Browser()
  const visit = await browser.visitProvider(type)
  if (visit.form) Object.assign(visit.form, APPLES_FIRST_VISIT)
  const { token = '', ...person } = await browser.comeBack(visit)
  expect(person).toEqual({
    state: 'of-the-app',
    name: 'Ada Lovelace',
    email,
    ...(type === 'apple' ? { user: email } : { photo: 'https://photos.example/ada.jpg' }),
  })

  const client = stranger(new URL(backend.url).origin)
  const login = await client.call('tolvane:login_with_social', {
    type,
    [type === 'apple' ? 'identity_token' : 'access_token']: token,
  })
  expect(login).toMatchObject({ is_new_user: true, tolvane_user: { [`${type}_verified`]: true } })
})

test('who keeps their name from Apple comes back with a token all the same', async () => {
  const browser = new Browser()
  const visit = await browser.visitProvider('apple')
  Object.assign(visit.form ?? {}, { user: '{"email":"ada@example.org"}' })
  expect(await browser.comeBack(visit)).toHaveProperty('token')
})

test.each(SOCIAL_PROVIDERS)('a return from %s counts in the browser that began, and once', async (type) => {
  const browser = new Browser()
  const visit = await browser.visitProvider(type)
  const stranger = new Browser()
  await stranger.visitProvider(type)
  expect(await stranger.comeBack(visit)).toEqual({ state: '' })
  expect(await browser.comeBack(visit)).toHaveProperty('token')
  expect(await browser.comeBack(visit)).toEqual({ state: '' })
})

test.each(SOCIAL_PROVIDERS)('a cancel or a failure at %s leads back without a login', async (type) => {
  const browser = new Browser()
  providers.next.cancels = true
  expect(await browser.comeBack(await browser.visitProvider(type))).toEqual({ state: 'of-the-app' })

  providers.next.cancels = false
  const visit = await browser.visitProvider(type)
  providers.next.isDown = true
  expect(await browser.comeBack(visit)).toEqual({ state: 'of-the-app' })
})
