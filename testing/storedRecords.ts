import { randomUUID } from 'node:crypto'
import { blurred, LISTING_BLUR_METRES } from '../contract/blur'
import { newTopic, type Topic } from '../contract/deals/chatRecords'
import { type Group, ROLE_ADMIN, ROLE_MEMBER } from '../contract/groups/groupRecords'
import { CATEGORY_IDS, type Product } from '../contract/listings/listingRecords'
import type { AnyRecord, RecordFields, RecordOf, RecordType } from '../contract/records'
import { geoPoint, reference } from '../contract/values'
import { records } from './backstage'
import { AT_SEA, type Person } from './people'
import { sampleProduct } from './sampleRecords'

// Records put straight into the running back end, for tests that are not about how they come to be.

export const referenceTo = <Type extends RecordType>(record: { recordType: Type; _id: string }) =>
  reference(record.recordType, record._id)

function fieldsOf<Sample extends AnyRecord>(sample: Sample) {
  const { recordType, id, _id, createdAt, updatedAt, $transient, ...fields } = sample
  return fields as unknown as RecordFields[Sample['recordType']]
}

export function storedListing(owner: Person, changes: Partial<Product> = {}) {
  const geo = changes.geo ?? geoPoint(AT_SEA)
  return records.insert('product', {
    ...fieldsOf(sampleProduct(randomUUID())),
    owner: owner.reference,
    category: reference('category', CATEGORY_IDS.cars),
    geo,
    display_geo: blurred(geo, LISTING_BLUR_METRES),
    ...changes,
  })
}

export const storedTopic = (listing: RecordOf<'product'>, buyer: Person, changes: Partial<Topic> = {}) =>
  records.insert('topic', { ...newTopic(listing._id, listing.owner.id, buyer.id), ...changes })

/** A private group with its chat. The first of the people is its admin. */
export async function storedGroup(people: Person[], changes: Partial<Group> = {}) {
  const fields = {
    name: 'Allotment friends',
    description: 'Seeds and spades',
    is_public: false,
    member_count: people.length,
    last_active_at: new Date(),
    ...changes,
  }
  const group = await records.insert('group', fields, { ownerId: people[0]?.id })
  const chat = await records.insert('group_topic', { group: referenceTo(group) })
  const join = (person: Person, index: number) =>
    records.insert('group_tolvane_user', {
      group: referenceTo(group),
      tolvane_user: person.reference,
      role: index === 0 ? ROLE_ADMIN : ROLE_MEMBER,
    })
  return { group, chat, memberships: await Promise.all(people.map(join)) }
}
