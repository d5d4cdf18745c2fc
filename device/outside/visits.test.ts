import { expect, test, vi } from 'vitest'
import { installTestDevice } from '../testing'
import { InAppBrowser } from './inAppBrowser'
import { FacebookModule, GoogleSignInModule } from './signIn'

test.each([
  ['its own state', (url: string) => `tolvane://return_signin?${url.split('?')[1]}&token=t`, 't'],
  ['another state', () => 'tolvane://return_signin?state=guessed&token=t', undefined],
  ['no answer', () => null, undefined],
])('a sign-in that ends with %s sends one event', async (_name, visit, idToken) => {
  installTestDevice({ visit })
  const heard = vi.fn()
  GoogleSignInModule.addListener(GoogleSignInModule.EVENT_GOOGLE_SIGN_IN_SUCCESS, heard)
  await GoogleSignInModule.signIn()
  expect(heard.mock.calls).toEqual([[{ idToken }]])
})

test('the Facebook profile is known from the sign-in until the logout', async () => {
  installTestDevice({ signIn: { facebook: { token: 't', name: 'Ann Lee' } } })
  expect(await FacebookModule.requestPublicProfilePermission()).toEqual({ access_token: 't' })
  expect(await FacebookModule.getProfile()).toMatchObject({ name: 'Ann Lee' })
  FacebookModule.logout()
  await expect(FacebookModule.getProfile()).rejects.toThrow()
})

test.each([
  ['https://pay.test/', 'tolvane://return_connect?merchant=7', [{ merchant: '7' }]],
  ['https://pay.test/', 'https://tolvane.test/return_connect', [{}]],
  ['https://pay.test/', 'tolvane://return_create_order', ['back']],
  ['javascript:alert(1)', 'tolvane://return_connect', ['back']],
])('a visit to %s that ends at %s', async (url, visit, expected) => {
  installTestDevice({ visit })
  const answers: unknown[] = []
  await InAppBrowser.show({
    url,
    onBack: () => answers.push('back'),
    onReturnConnect: (query) => answers.push(query),
  })
  expect(answers).toEqual(expected)
})

test('a new visit replaces the callbacks of the one before', async () => {
  installTestDevice()
  const answers: string[] = []
  await Promise.all(
    ['old', 'new'].map((name) =>
      InAppBrowser.show({ url: 'https://pay.test/', onBack: () => answers.push(name) }),
    ),
  )
  expect(answers).toEqual(['new'])
})
