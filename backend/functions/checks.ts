import { z } from 'zod'
import { TRANSACTION_METHODS } from '../../contract/deals/topicStates'
import { plainName } from '../../contract/people/nameRules'
import { plainLine, withoutGaps } from '../../contract/plainWords'
import { toLatLng, typeless } from '../../contract/values'

/** An id in either form, as it was sent. */
export const anyId = z
  .string()
  .max(200)
  .regex(/^(\w+\/)?[^/\s]+$/, 'Expected an id')

/** An id in either form, handed on typeless. */
export const id = anyId.transform((given) => typeless(given))

// PostgreSQL refuses to compute with a number that is all but zero.
const degrees = (limit: number) =>
  z
    .number()
    .min(-limit)
    .max(limit)
    .overwrite((given) => (Math.abs(given) < 1e-9 ? 0 : given))

export const latitude = degrees(90)
export const longitude = degrees(180)

/** A point in any of its three forms, handed on as `{ lat, lng }`. */
export const point = z
  .union([z.object({ lat: latitude, lng: longitude }), z.object({ latitude, longitude })])
  .transform(toLatLng)

/** A point written as "51.52,-0.03". */
export const latLngText = z
  .string()
  .regex(/^[^,]+,[^,]+$/, 'Expected "latitude,longitude"')
  .transform((given) => given.split(',').map(Number))
  .pipe(z.tuple([latitude, longitude]))
  .transform(([lat, lng]) => ({ lat, lng }))

/** What is too long is refused before anything else looks at it. */
export const text = (maxLength: number) => z.string().max(maxLength, { abort: true }).overwrite(withoutGaps)

/** A name of a person, a shop or a group. */
export const name = (maxLength: number) => text(maxLength).overwrite(plainName)

export const title = (maxLength: number) => text(maxLength).overwrite(plainLine).min(1)

/** No call may keep others waiting, however much it brings: of a longer list only the end is looked at. */
export const lastOf = <Value>(item: z.ZodType<Value>, most: number) =>
  z.preprocess((list) => (Array.isArray(list) ? list.slice(-most) : list), z.array(item))

export const offset = z.int().min(0).max(1_000_000)

/** Null counts as "not given" too. */
export const optional = <Value, Given>(check: z.ZodType<Value, Given>) =>
  check
    .nullable()
    .transform((value) => value ?? undefined)
    .optional()

/** The part of an object's shape in which all of these keys take the same check. */
export const eachOptional = <Key extends string, Value, Given>(
  keys: readonly Key[],
  check: z.ZodType<Value, Given>,
) =>
  Object.fromEntries(keys.map((key) => [key, optional(check)])) as Record<
    Key,
    ReturnType<typeof optional<Value, Given>>
  >

/** The part of an object's shape that tells where the sender was. */
export const senderGeo = { sender_geo: optional(point), sender_shared_location: optional(z.boolean()) }

export const price = z.number().min(0).max(1e12)

export const offeredPrice = price.min(0.01)

export const transactionMethod = z.enum(TRANSACTION_METHODS)
