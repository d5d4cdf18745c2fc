import { jwtVerify, SignJWT } from 'jose'
import type { SocialProvider } from '../../contract/people/account'
import type { Queries } from '../database/database'
import { digestOf, keptSecret } from '../secrets'
import { identityOf } from './tokenChecks'

/** Tells the stand-in's ids from those of a real provider. */
const PREFIX = 'stand-in.'

export interface StandInPerson {
  name: string
  email: string
  isEmailVerified: boolean
}

const signingKey = async (database: Queries) => Buffer.from(await keptSecret(database, 'stand-in sign-in'))

/** The same address, or without one the same name, is the same person. */
export const standInSubject = ({ name, email }: StandInPerson) =>
  PREFIX + digestOf((email || name).toLowerCase())

export async function signStandInToken(database: Queries, provider: SocialProvider, person: StandInPerson) {
  return new SignJWT({
    email: person.email || undefined,
    email_verified: person.isEmailVerified,
  })
    .setProtectedHeader({ alg: 'HS256' })
    .setSubject(standInSubject(person))
    .setAudience(provider)
    .setExpirationTime('10 minutes')
    .sign(await signingKey(database))
}

export const checkStandInToken = async (database: Queries, provider: SocialProvider, token: string) =>
  identityOf(
    jwtVerify(token, await signingKey(database), {
      audience: provider,
      algorithms: ['HS256'],
    }),
  )
