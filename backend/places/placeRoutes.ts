import { z } from 'zod'
import type { Place, PlacePrediction } from '../../contract/listings/places'
import { demandApiKey } from '../api/answerCall'
import { pictureWork } from '../assets/pictureWork'
import { latitude, latLngText, longitude, text } from '../functions/checks'
import { CACHE_FOR_GOOD, jsonReply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { checked, notFound } from '../refusals'
import type { Settings } from '../settings'
import { addressOf, searchPlaces } from './geocoder'
import { positionOf } from './networkPlaces'
import { drawStreetMap, type MapRequest } from './streetMap'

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

const geoRoute = (path: string, answer: (request: Request, settings: Settings) => unknown): Route => ({
  method: 'GET',
  path: `/api/geo/${path}`,
  async handle(request, services) {
    demandApiKey(services, request)
    return jsonReply({ result: await answer(request, services.settings) })
  },
})

/** The most recently asked for stand last. */
const maps = new Map<string, Buffer>()

async function keptMap(network: string, request: MapRequest): Promise<Buffer> {
  const key = JSON.stringify(request)
  const map =
    maps.get(key) ?? (await pictureWork(network, async () => maps.get(key) ?? drawStreetMap(request)))
  maps.delete(key)
  maps.set(key, map)
  for (const old of [...maps.keys()].slice(0, -MAPS_KEPT)) maps.delete(old)
  return map
}

export const placeRoutes: Route[] = [
  geoRoute('address', (request, settings) => addressOf(settings, checked(pointQuery, queryOf(request)))),

  geoRoute('places', async (request, settings): Promise<PlacePrediction[]> => {
    const { lat, lng, ...search } = checked(searchQuery, queryOf(request))
    const center = lat === undefined || lng === undefined ? undefined : { lat, lng }
    const places = await searchPlaces(settings, { ...search, center })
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
    async handle(request) {
      const { center, zoom, size, format: extension } = checked(mapQuery, queryOf(request))
      const format = extension === 'jpg' ? 'jpeg' : 'png'
      // Neighbours within about a kilometre share a map.
      const [lat, lng] = [Number(center.lat.toFixed(2)), Number(center.lng.toFixed(2))]
      return {
        status: 200,
        headers: { 'Content-Type': `image/${format}`, 'Cache-Control': CACHE_FOR_GOOD },
        body: await keptMap(request.network, {
          center: { lat, lng },
          zoom,
          width: size[0],
          height: size[1],
          format,
        }),
      }
    },
  },
]
