import { expect, test } from 'vitest'
import { makeRecord } from '../records'
import { asset, geoPoint, reference, sameIds, typed, typeless } from '../values'
import { fromWire, MalformedValue, toWire } from './wire'

const at = new Date('2024-03-01T09:30:00.123Z')
const envelope = { createdAt: at, updatedAt: at, access: [] }

test('a record with included records survives the trip through JSON', () => {
  const keyword = makeRecord('keyword', 'k', { ...envelope, name: 'bike', $transient: {} })
  const link = makeRecord('product_keyword', 'l', {
    ...envelope,
    product: reference('product', 'p'),
    keyword: reference('keyword', 'k'),
    $transient: { keyword, distance: 12 },
  })
  const reply = { records: [link], point: geoPoint({ lat: 1, lng: 2 }), none: null }

  const text = JSON.stringify(toWire(reply))

  expect(text).toContain('"product":{"$type":"ref","$id":"product/p"}')
  expect(text).toContain('"_created_at":{"$type":"date","$date":"2024-03-01T09:30:00.123Z"}')
  expect(fromWire(JSON.parse(text))).toEqual(reply)
})

test('the local file of an asset stays on the device', () => {
  const file = { url: 'file:///private.jpg', name: 'a.jpg', type: 'image/jpeg', size: 1 }
  const picture = asset({ name: 'a.jpg', url: 'https://example.org/a.jpg', contentType: 'image/jpeg', file })
  expect(JSON.stringify(toWire(picture))).not.toContain('private')
})

test.each([
  { $type: 'date', $date: 'soon' },
  { $type: 'ref', $id: 7 },
  { $type: 'geo', $lat: '1', $lng: 2 },
  { $type: 'asset', $name: 'a' },
])('%j is malformed', (value) => {
  expect(() => fromWire({ nested: [value] })).toThrow(MalformedValue)
})

test.each([
  ['abc', 'product/abc', 'abc'],
  ['product/abc', 'product/abc', 'abc'],
  ['topic/abc', 'product/abc', 'abc'],
  ['', null, null],
])('the id %j is typed %j and typeless %j', (id, asTyped, asTypeless) => {
  expect([typed('product', id), typeless(id), sameIds(id, asTyped)]).toEqual([asTyped, asTypeless, true])
})
