import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { temporaryFolder } from '../../testing/ownBackend/testBackend'
import { readSettings } from '../settings'
import { positionOf } from './networkPlaces'

type Value = string | number | { [name: string]: Value }

/** A value as the file format holds it: numbers below 65536 when they are whole, else doubles. */
function encoded(value: Value): Buffer {
  const head = (type: number, size: number) =>
    type < 8 ? Buffer.from([(type << 5) | size]) : Buffer.from([size, type - 7])
  if (typeof value === 'string') return Buffer.concat([head(2, value.length), Buffer.from(value)])
  if (typeof value === 'number') {
    const bytes = Buffer.alloc(Number.isInteger(value) ? 2 : 8)
    if (Number.isInteger(value)) bytes.writeUInt16BE(value)
    else bytes.writeDoubleBE(value)
    return Buffer.concat([head(Number.isInteger(value) ? 5 : 3, bytes.length), bytes])
  }
  const members = Object.entries(value)
  return Buffer.concat([head(7, members.length), ...members.flat().map(encoded)])
}

/** A database in which one network, given by the first bits of its addresses, has a place. */
function databaseOf(bits: string, place: Value): Buffer {
  const [nothing, found] = [bits.length, bits.length + 16]
  const tree = Buffer.alloc(bits.length * 6)
  for (const [index, bit] of [...bits].entries()) {
    const next = index === bits.length - 1 ? found : index + 1
    tree.writeUIntBE(bit === '0' ? next : nothing, index * 6, 3)
    tree.writeUIntBE(bit === '1' ? next : nothing, index * 6 + 3, 3)
  }
  const about = { node_count: bits.length, record_size: 24, ip_version: 6, binary_format_major_version: 2 }
  const marker = Buffer.concat([Buffer.from([0xab, 0xcd, 0xef]), Buffer.from('MaxMind.com')])
  return Buffer.concat([tree, Buffer.alloc(16), encoded(place), marker, encoded(about)])
}

const folder = await temporaryFolder()
afterAll(() => rm(folder, { recursive: true }))

const bitsOf = (bytes: number[]) => bytes.map((byte) => byte.toString(2).padStart(8, '0')).join('')

const OSLO = {
  city: { names: { en: 'Oslo' } },
  country: { iso_code: 'NO' },
  location: { latitude: 59.91, longitude: 10.75 },
}

test.each([
  ['203.0.113.7', [...Array(12).fill(0), 203, 0, 113], 'Oslo'],
  ['2001:db8:0:1', [0x20, 0x01, 0x0d, 0xb8], 'Oslo'],
  ['198.51.100.7', [...Array(12).fill(0), 203, 0, 113], 'London'],
  ['unknown', [0x20, 0x01], 'London'],
])('who comes from %s (%#)', async (network, bytes, city) => {
  const GEOIP_DATABASE = join(folder, `${network.replaceAll(':', '-')}.mmdb`)
  await writeFile(GEOIP_DATABASE, databaseOf(bitsOf(bytes), OSLO))
  const position = await positionOf(network, readSettings({ GEOIP_DATABASE }))
  expect(position.city).toBe(city)
  if (city === 'Oslo') expect(position).toMatchObject({ latitude: 59.91, country_code: 'NO' })
})
