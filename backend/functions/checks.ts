import { z } from 'zod'
import { toLatLng, typeless } from '../../contract/values'

/** An id in either form, as it was sent. */
export const anyId = z
  .string()
  .max(200)
  .regex(/^(\w+\/)?[^/\s]+$/, 'Expected an id')

/** An id in either form, handed on typeless. */
export const id = anyId.transform((given) => typeless(given))

const latitude = z.number().min(-90).max(90)
const longitude = z.number().min(-180).max(180)

/** A point in any of its three forms, handed on as `{ lat, lng }`. */
export const point = z
  .union([z.object({ lat: latitude, lng: longitude }), z.object({ latitude, longitude })])
  .transform(toLatLng)

export const text = (maxLength: number) => z.string().max(maxLength)

export const offset = z.int().min(0).max(1_000_000)
