import { z } from 'zod'
import type { Place, PlacePrediction } from '../../contract/listings/places'
import { demandApp } from '../api/answerCall'
import type { Services } from '../context'
import { latitude, latLngText, longitude, text } from '../functions/checks'
import { demandOwnSite } from '../http/ownSite'
import { CACHE_FOR_GOOD, jsonReply, type Reply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { checked, notFound } from '../refusals'
import { threadWork, waitingLine } from '../waitingLines'
import { addressOf, geocoderFor, mayPay, searchPlaces } from './geocoder'
import { positionOf } from './networkPlaces'
import { drawStreetMap, type MapRequest } from './streetMap'
import { drawTileMap, fetchTiles } from './tileMap'

const MAPS_KEPT = 100

/** An empty value counts as an absent one. */
const queryOf = ({ url }: Request) => Object.fromEntries([...url.searchParams].filter(([, value]) => value))

const numeric = (check: z.ZodNumber | z.ZodInt) => z.string().transform(Number).pipe(check)

const pointQuery = z.object({ lat: numeric(latitude), lng: numeric(longitude) })

const searchQuery = pointQuery.partial().extend({
  query: text(200).default(''),
  radius: numeric(z.number().min(0)).optional(),
  country: z.string().length(2).optional(),
})

const side = numeric(z.int().min(1).max(1280))

const mapQuery = z.object({
  center: latLngText,
  zoom: numeric(z.int().min(1).max(20)).default(14),
  size: z
    .string()
    .transform((size) => size.split('x'))
    .pipe(z.tuple([side, side])),
  format: z.enum(['jpg', 'png']).default('png'),
})

// A place's id holds the place, so nothing is stored and no outside service is asked twice.
const idOf = ({ lat, lng, name }: Place) => Buffer.from(`${lat},${lng};${name}`).toString('base64url')

function placeOf(placeID: string): Place {
  const [point, ...name] = Buffer.from(placeID, 'base64url').toString().split(';')
  const { data } = latLngText.safeParse(point)
  if (!data || name.length === 0) throw notFound()
  return { ...data, name: name.join(';') }
}

const geoRoute = (path: string, answer: (request: Request, services: Services) => unknown): Route => ({
  method: 'GET',
  path: `/api/geo/${path}`,
  async handle(request, services) {
    demandApp(services, request)
    return jsonReply({ result: await answer(request, services) })
  },
})

/** How many maps this server fetches tiles for at a time. */
const inLine = waitingLine(4)
/** How long the tiles of a map may take, including the wait in the line. */
const TILES_TIMEOUT_MS = 10_000

/** Finished maps, the most recently asked for last. */
const maps = new Map<string, Buffer>()

function keep(key: string, map: Buffer) {
  maps.delete(key)
  maps.set(key, map)
  for (const old of [...maps.keys()].slice(0, -MAPS_KEPT)) maps.delete(old)
}

async function mapReply(network: string, request: MapRequest, services: Services): Promise<Reply> {
  const { mapTiles } = services.settings
  const key = JSON.stringify(request)
  const kept = maps.get(key)
  const signal = AbortSignal.timeout(TILES_TIMEOUT_MS)
  const size = Math.ceil((request.width * request.height) / 256 ** 2)
  const fetchInTurn = async () =>
    // Whoever has waited may find the map that a neighbour asked for.
    mapTiles && !maps.has(key) && (await mayPay(services, network, size))
      ? fetchTiles(mapTiles, request, signal)
      : undefined
  const tiles = kept ? undefined : await inLine({ network }, fetchInTurn).catch(() => undefined)
  const draw = () => (mapTiles && tiles ? drawTileMap(mapTiles, tiles, request) : drawStreetMap(request))
  const map = kept ?? (await threadWork({ network }, async () => maps.get(key) ?? draw()))
  // An imagined map that only stands in for the tiles makes way for them as soon as they arrive.
  const isFinal = !!kept || !!tiles || !mapTiles
  if (isFinal) keep(key, map)
  return {
    status: 200,
    headers: {
      'Content-Type': `image/${request.format}`,
      'Cache-Control': isFinal ? CACHE_FOR_GOOD : 'no-cache',
    },
    body: map,
  }
}

export const placeRoutes: Route[] = [
  geoRoute('address', async (request, services) =>
    addressOf(await geocoderFor(services, request), checked(pointQuery, queryOf(request)), request),
  ),

  geoRoute('places', async (request, services): Promise<PlacePrediction[]> => {
    const { lat, lng, ...search } = checked(searchQuery, queryOf(request))
    const center = lat === undefined || lng === undefined ? undefined : { lat, lng }
    const places = await searchPlaces(await geocoderFor(services, request), { ...search, center }, request)
    return places.map((place) => ({
      placeID: idOf(place),
      primaryText: place.name,
      fullText: place.fullText,
    }))
  }),

  geoRoute('place/:placeID', ({ params }) => placeOf(params.placeID ?? '')),

  {
    method: 'GET',
    path: '/json/',
    handle: async ({ network }, { settings }) => jsonReply(await positionOf(network, settings)),
  },

  {
    method: 'GET',
    path: '/maps/api/staticmap',
    handle(request, services) {
      demandOwnSite(request, services.settings)
      const { center, zoom, size, format } = checked(mapQuery, queryOf(request))
      const [width, height] = size
      // Neighbours within about a kilometre share a map.
      const [lat, lng] = [Number(center.lat.toFixed(2)), Number(center.lng.toFixed(2))]
      return mapReply(
        request.network,
        { center: { lat, lng }, zoom, width, height, format: format === 'jpg' ? 'jpeg' : 'png' },
        services,
      )
    },
  },
]
