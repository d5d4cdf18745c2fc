import { randomInt, randomUUID } from 'node:crypto'
import type { SocialProvider } from '../contract/people/account'
import { backendOrigin, type Client, outboxOf, Person, stranger } from './people'

export const PASSWORD = 'correct horse'

/** An address and a number that no other test uses. */
export const ownAddress = () => `Robin.${randomUUID().replaceAll('-', '')}@example.com`
export const ownNumber = () => `447${randomInt(10 ** 8, 10 ** 9)}`

async function lastSentTo(receiver: string, pattern: RegExp) {
  const [found] = pattern.exec((await outboxOf(receiver))[0]?.text ?? '') ?? []
  if (!found) throw new Error(`The last message to ${receiver} holds nothing like ${pattern}`)
  return found
}

export const codeSentTo = (number: string) => lastSentTo(number, /\b\d{4}\b/)
export const linkSentTo = (receiver: string) => lastSentTo(receiver, /http\S+/)

/** Posts the form of the page at `link`, as a press of its button does. */
export const press = (link: string, fields: Record<string, string> = {}) =>
  fetch(link, { method: 'POST', body: new URLSearchParams(fields) })

/** Follows the mailed link as the owner of the account. */
export const verifyAddress = async (email: string, proof = PASSWORD) =>
  press(await linkSentTo(email), { proof })

export const logInByEmail = (email: string, password = PASSWORD, client: Client = stranger()) =>
  client.call('tolvane:login_with_email', { email, password })

/** Somebody who has signed up by e-mail and not yet verified the address. */
export async function emailPerson(email = ownAddress(), client: Client = stranger()) {
  const login = await client.call('tolvane:signup_with_email', {
    email,
    full_name: 'robin tester',
    password: PASSWORD,
  })
  return Object.assign(new Person(login, client.origin), { email })
}

/** What a person enters on the page of a sign-in stand-in. `verified: 'on'` ticks its box. */
type StandInForm = { name: string; email?: string; verified?: 'on' }

/** Fills in the stand-in's page at `url`, and returns the address that leads back to the app. */
export async function standInReturn(url: string, form: StandInForm) {
  const page = await (await press(url, form)).text()
  return /tolvane:\/\/return_signin[^"]*/.exec(page)?.[0].replaceAll('&#38;', '&') ?? ''
}

/** The token that the stand-in hands to the app. */
export async function standInToken(provider: SocialProvider, form: StandInForm) {
  const address = await standInReturn(`${backendOrigin()}/signin/${provider}?state=any`, form)
  return /token=([\w.-]+)/.exec(address)?.[1] ?? ''
}
