import { createPerson } from '../../backend/people/people'
import { openSession } from '../../backend/people/sessions'
import { categoryId } from '../../backend/seed/basics'
import type { Backend } from '../../backend/startBackend'
import { NEW_LISTING, type Product } from '../../contract/listings/listingRecords'
import { geoPoint, reference } from '../../contract/values'
import { AT_SEA, Person } from '../people'

// People and listings for a back end that a test has started itself, where `backstage.ts` does not reach.

export const logInOn = ({ services, url }: Backend, personId: string) =>
  services.transaction(
    async (context) => new Person(await openSession(context, personId), new URL(url).origin),
  )

export async function personOn(backend: Backend) {
  const { priv_user } = await backend.services.transaction((context) =>
    createPerson(context, { anonymous: false, profile: { mobile_verified: true } }),
  )
  return logInOn(backend, priv_user._id)
}

export function listingOn({ services }: Backend, owner: Person, changes: Partial<Product> = {}) {
  const geo = geoPoint(AT_SEA)
  const category = reference('category', categoryId('garden'))
  const fields = {
    name: 'Garden bench',
    description: '',
    price: 50,
    currency: 'GBP',
    category,
    geo,
    display_geo: geo,
  }
  return services.transaction(({ records }) =>
    records.insert('product', { ...NEW_LISTING, ...fields, owner: owner.reference, ...changes }),
  )
}
