import { freeAddress, setAddress } from '../accounts/emailAddresses'
import { hashPassword } from '../accounts/passwordHash'
import { setPassword } from '../accounts/passwords'
import type { Services } from '../context'
import { endSessionsOf } from '../people/sessions'
import { randomToken } from '../secrets'
import { SUPPORT_ID } from '../seed/basics'

/** Lets somebody log in to the app as support, in the place of whoever could before. Answers the password. */
export async function openSupport({ transaction }: Services, address: string): Promise<string> {
  const password = randomToken(12)
  const hash = await hashPassword(password)
  await transaction(async (context) => {
    const owner = await freeAddress(context, address)
    if (owner && owner.personId !== SUPPORT_ID) throw new Error('This address belongs to another account.')
    await setAddress(context, SUPPORT_ID, address)
    await setPassword(context, SUPPORT_ID, hash)
    await endSessionsOf(context, SUPPORT_ID)
  })
  return password
}

export async function closeSupport({ transaction }: Services) {
  await transaction(async (context) => {
    await setAddress(context, SUPPORT_ID, '')
    await endSessionsOf(context, SUPPORT_ID)
  })
}
