import { hashPassword } from '../accounts/passwordHash'
import { setPassword } from '../accounts/passwords'
import type { Services } from '../context'
import { testersPassword } from '../http/testers'
import { buyer, personId, seller } from './examplePeople'

export interface ExampleLogin {
  name: string
  email: string
  /** With its calling code, digits only. */
  phone?: string
  password: string
}

/**
 * Gives the example seller and buyer their password and returns how to log in as them. It runs at every
 * start, so that what is printed is true. Outside development nobody logs in as them.
 */
export async function openExampleLogins(services: Services): Promise<ExampleLogin[]> {
  const { exampleData, development } = services.settings
  if (!exampleData || !development) return []
  const password = await testersPassword(services)
  const [sellerHash, buyerHash] = await Promise.all([hashPassword(password), hashPassword(password)])

  return services.transaction(async (context) => {
    const logins: ExampleLogin[] = []
    for (const [person, hash] of [
      [seller, sellerHash],
      [buyer, buyerHash],
    ] as const) {
      // A tester may have changed the account, or closed it.
      const account = await context.records.get('priv_user', personId(person))
      if (!account?.email) continue
      await setPassword(context, account._id, hash)
      logins.push({ name: account.fullName ?? '', email: account.email, phone: account.username, password })
    }
    return logins
  })
}
