import { digestOf } from '../secrets'
import type { Settings } from '../settings'

/** Digests are compared, so that the time it takes tells nothing about the key. */
export const acceptsApiKey = ({ apiKey }: Settings, given: unknown) =>
  !apiKey || (typeof given === 'string' && digestOf(given) === digestOf(apiKey))
