import { newTopic } from '../contract/deals/chatRecords'
import { NEW_LISTING } from '../contract/listings/listingRecords'
import { type TolvaneUser, USER_COUNTERS, VERIFIED_FLAGS } from '../contract/people/peopleRecords'
import { makeRecord, type RecordOf, type RecordType } from '../contract/records'
import { asset, geoPoint, reference } from '../contract/values'

// Whole records for code that needs no back end. The same arguments give an equal record.

type Changes<Type extends RecordType> = Partial<RecordOf<Type>>

export const SAMPLE_DATE = new Date('2024-03-01T09:30:00.123Z')

const dates = { createdAt: SAMPLE_DATE, updatedAt: SAMPLE_DATE }

export const samplePicture = (name: string) =>
  asset({ name, url: `https://files.example/assets/${name}`, contentType: 'image/jpeg' })

const countersAndFlags = Object.fromEntries([
  ...USER_COUNTERS.map((counter) => [counter, 3]),
  ...VERIFIED_FLAGS.map((flag) => [flag, true]),
]) as Pick<TolvaneUser, (typeof USER_COUNTERS | typeof VERIFIED_FLAGS)[number]>

export const sampleUser = (id: string, changes?: Changes<'tolvane_user'>) =>
  makeRecord('tolvane_user', id, {
    ...dates,
    ...countersAndFlags,
    display_full_name: 'Ada L.',
    display_first_name: 'Ada',
    profilePic: samplePicture(`${id}.jpg`),
    is_anonymous: false,
    disabled: false,
    is_shutdown: false,
    is_snoozed: false,
    ...changes,
  })

export const sampleCategory = (id: string, category_order = 0) =>
  makeRecord('category', id, { ...dates, key: id, name: id, web_name: id, category_order })

/** A listing that includes its owner and its category. */
export const sampleProduct = (id: string, changes?: Changes<'product'>, owner = 'seller') =>
  makeRecord('product', id, {
    ...NEW_LISTING,
    ...dates,
    name: 'Bicycle',
    description: 'Three gears',
    price: 40,
    currency: 'EUR',
    category: reference('category', 'sports'),
    owner: reference('tolvane_user', owner),
    geo: geoPoint({ lat: 52.52, lng: 13.4 }),
    display_geo: geoPoint({ lat: 52.52, lng: 13.4 }),
    firstProductImage: samplePicture(`${id}.jpg`),
    likeCount: 2,
    topic_count: 1,
    $transient: { owner: sampleUser(owner), category: sampleCategory('sports'), distance: 120 },
    ...changes,
  })

/** The chat of "buyer" with "seller" about "bike", all three included. */
export const sampleTopic = (id: string, changes?: Changes<'topic'>) =>
  makeRecord('topic', id, {
    ...dates,
    ...newTopic('bike', 'seller', 'buyer'),
    $transient: {
      product: sampleProduct('bike'),
      product_owner: sampleUser('seller'),
      product_buyer: sampleUser('buyer'),
    },
    ...changes,
  })
