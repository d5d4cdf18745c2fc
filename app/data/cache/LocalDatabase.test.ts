import { beforeEach, expect, it } from 'vitest'
import { makeRecord } from '../../../contract/records'
import { reference } from '../../../contract/values'
import { keyPath, type Query } from '../../../contract/wire/query'
import { installTestDevice } from '../../../device/testing'
import { sampleCategory, samplePicture, sampleProduct, sampleUser } from '../../../testing/sampleRecords'
import { LocalDatabase } from './LocalDatabase'

const { loadSkygearRecord, saveSkygearRecord, saveSkygearRecords } = LocalDatabase

const listings = (more?: Partial<Query<'product'>>) => loadSkygearRecord({ record_type: 'product', ...more })
const include = (...keys: string[]) => Object.fromEntries(keys.map((key) => [key, keyPath(key)]))

beforeEach(() => void installTestDevice())

it('gives a record back whole, with what it included', async () => {
  const file = { url: 'file:///a.jpg', name: 'a.jpg', type: 'image/jpeg', size: 7 }
  const product = sampleProduct('bike', {
    name: '2024',
    description: '["looks", "like JSON"]',
    firstProductImage: { ...samplePicture('a.jpg'), file },
    buyer_exchanged_at: new Date(5),
    specific_data: { car_seats: 2 },
  })
  await saveSkygearRecord(product)
  expect(await listings({ include: include('owner', 'category', 'distance') })).toEqual([product])
})

it('leaves out null fields, and answers null for what was not included', async () => {
  await saveSkygearRecord(sampleProduct('bike', { location: null, $transient: { distance: 0 } }))
  const [product] = await listings({ include: include('owner', 'distance') })
  expect(product).not.toHaveProperty('location')
  expect(product?.$transient).toEqual({ owner: null, distance: null })
})

const soldTo = (id: string) => ({ buyer: reference('tolvane_user', id), $transient: {} })

it.each([
  ['has another one now', soldTo('bob')],
  ['is for sale again', { $transient: {} }],
])('does not include the former buyer with a listing that %s', async (_, now) => {
  await saveSkygearRecord(
    sampleProduct('bike', { ...soldTo('ann'), $transient: { buyer: sampleUser('ann') } }),
  )
  await saveSkygearRecord(sampleProduct('bike', now))
  expect(await listings({ include: include('buyer') })).toMatchObject([{ $transient: { buyer: null } }])
})

it('forgets a field that a record has lost, but not what the app noted on it', async () => {
  const sold = { buyer: reference('tolvane_user', 'ann'), acceptedCounterOffer: 8 }
  const message = makeRecord('message', 'm', { type: 'normal' })
  await saveSkygearRecords([sampleProduct('bike', sold), { ...message, hasError: true }])
  await saveSkygearRecords([sampleProduct('bike'), message])
  expect(await listings()).toEqual([sampleProduct('bike', { $transient: {} })])
  expect(await loadSkygearRecord({ record_type: 'message' })).toMatchObject([{ hasError: true }])
})

it.each<[Query['predicate'], string]>([
  [undefined, 'cba'],
  [['eq', keyPath('_id'), 'b'], 'b'],
  [['eq', keyPath('description'), 'about a'], 'a'],
  [['neq', keyPath('owner'), reference('tolvane_user', 'owner-b')], 'ca'],
  [['and', ['gte', keyPath('_created_at'), new Date(1)], ['lt', keyPath('_created_at'), new Date(2)]], 'b'],
])('answers the predicate %j', async (predicate, ids) => {
  await saveSkygearRecords(
    [...'abc'].map((id, at) =>
      sampleProduct(id, { description: `about ${id}`, createdAt: new Date(at) }, `owner-${id}`),
    ),
  )
  const found = await listings({ predicate, sort: [[keyPath('_created_at'), 'desc']] })
  expect(found.map(({ _id }) => _id).join('')).toBe(ids)
})

it('refuses an operator that the store lacks', async () => {
  await expect(listings({ predicate: ['or', ['eq', keyPath('_id'), 'a']] })).rejects.toThrow(
    'Operator is not supported',
  )
})

it('stores the records that it has tables for, and touches 50 rows unless told otherwise', async () => {
  await saveSkygearRecords([
    makeRecord('options', 'x', { key: 'no table', value: '' }),
    ...Array.from({ length: 120 }, (_, at) => sampleCategory(`c${at}`)),
  ])
  const recordType = 'category'
  expect(await LocalDatabase.loadRecords({ recordType })).toHaveLength(50)
  await LocalDatabase.deleteWithFilter({ recordType })
  expect(await LocalDatabase.loadRecords({ recordType, limit: Infinity })).toHaveLength(70)
})
