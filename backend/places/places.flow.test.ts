import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { PlacePrediction } from '../../contract/listings/places'
import { backendOrigin } from '../../testing/people'
import { addressOf, searchPlaces } from './geocoder'

const get = (path: string) => fetch(backendOrigin() + path)
const geo = async (path: string) => (await (await get(`/api/geo/${path}`)).json()).result

test.each([
  ['a district', 51.52, -0.03, { name: 'Mile End', postalCode: 'E3', city: 'London', countryCode: 'GB' }],
  ['a town', 48.85, 2.3, { name: 'Paris', formattedAddress: 'Paris, France' }],
  ['the land around a town', 52.4, 0.26, { name: 'Near Cambridge' }],
  ['the far side of a border', 46.3, 6.06, { countryCode: 'FR', name: 'France' }],
  ['a remote place', 47, 103, { countryCode: 'MN', name: 'Mongolia' }],
  ['the sea', -40, -120, { name: '' }],
])('the address of %s', async (_, lat, lng, address) => {
  expect(await geo(`address?lat=${lat}&lng=${lng}`)).toMatchObject(address)
})

test.each([
  ['query=hackney', 'Hackney'],
  ['query=E8 3DL', 'Hackney'],
  ['query=e14', 'Limehouse'],
  ['query=zurich', 'Zürich'],
  ['query=Portland, United States', 'Portland'],
  ['query=san&lat=32.7&lng=-117', 'San Diego'],
  ['query=san&country=cl', 'Santiago'],
  ['query=nowhere at all', undefined],
  ['query=', undefined],
])('the best place for %s is %s', async (query, name) => {
  expect((await geo(`places?${query}`))[0]?.primaryText).toBe(name)
})

test('a prediction leads to its place', async () => {
  const [york]: PlacePrediction[] = await geo('places?query=york&country=GB')
  expect(await geo(`place/${york?.placeID}`)).toEqual({ name: 'York', lat: 53.959, lng: -1.082 })
})

test('the network position is the home place', async () => {
  expect(await (await get('/json/')).json()).toEqual({
    latitude: 51.520261,
    longitude: -0.02934,
    country_code: 'GB',
    city: 'London',
  })
})

test('a map has the size asked for, and belongs to its centre', async () => {
  const map = async (center: string) =>
    Buffer.from(
      await (
        await get(`/maps/api/staticmap?center=${center}&zoom=14&size=320x200&format=jpg&key=`)
      ).arrayBuffer(),
    )
  const [here, nextDoor, elsewhere] = await Promise.all([
    map('51.52,-0.03'),
    map('51.5201,-0.0301'),
    map('48.85,2.3'),
  ])
  expect(await sharp(here).metadata()).toMatchObject({ format: 'jpeg', width: 320, height: 200 })
  expect([here.equals(nextDoor), here.equals(elsewhere)]).toEqual([true, false])
})

test('a flood of maps does not keep files waiting', async () => {
  let drawn = 0
  const maps = Array.from({ length: 12 }, (_, index) =>
    get(`/maps/api/staticmap?center=${index},77&size=160x160`).then(() => drawn++),
  )
  expect(await get('/files/dummy-product.png').then(() => drawn)).toBeLessThan(8)
  await Promise.all(maps)
})

test.each([
  ['/api/geo/address?lat=91&lng=0', 400],
  ['/api/geo/address?lat=&lng=', 400],
  ['/api/geo/place/unknown', 404],
  ['/maps/api/staticmap?center=1,1&size=9000x9000', 400],
  ['/maps/api/staticmap?center=1,1&size=64x64&zoom=99', 400],
  ['/maps/api/staticmap?center=<svg>,1&size=64x64', 400],
])('%s is refused', async (path, status) => expect((await get(path)).status).toBe(status))

test('an outside geocoder answers first, and the gazetteer when it fails', async () => {
  const answers: Record<string, unknown> = {
    '/v1/reverse': {
      display_name: '1 Mill Lane, Ely',
      address: { road: 'Mill Lane', town: 'Ely', country_code: 'gb' },
    },
    '/v1/search': [{ lat: '52.4', lon: '0.26', display_name: 'Ely, England' }],
  }
  const server = createServer((request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://geocoder')
    response.writeHead(searchParams.get('key') === 'right' ? 200 : 403).end(JSON.stringify(answers[pathname]))
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => {
    server.close()
    logged.mockRestore()
  })
  const withKey = (key: string) => ({
    geocoderUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1?key=${key}`,
  })
  const ely = { lat: 52.4, lng: 0.26 }

  expect(await addressOf(withKey('right'), ely)).toMatchObject({
    name: 'Ely',
    route: 'Mill Lane',
    countryCode: 'GB',
  })
  expect(await searchPlaces(withKey('right'), { query: 'ely' })).toEqual([
    { ...ely, name: 'Ely', fullText: 'Ely, England' },
  ])
  expect(await addressOf(withKey('wrong'), ely)).toMatchObject({ name: 'Near Cambridge' })
})
