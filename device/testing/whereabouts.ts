import type { Consent } from '../phone/system/consent'
import type { atlas } from '../places/system/atlas'
import type { Positioning } from '../places/system/positioning'
import type { DeviceScript } from './script'

export const doubleOfConsent = (script: DeviceScript): Consent => ({
  check: async (kind) => script.permissions?.[kind] ?? 'PERMISSION_NOT_KNOW',
  async ask(kind) {
    const answer = script.prompts?.[kind] ?? 'PERMISSION_GRANTED'
    script.permissions = { ...script.permissions, [kind]: answer }
    return answer
  },
  openSettings: async () => true,
})

export function doubleOfPositioning(script: DeviceScript): Positioning {
  let requests = 0
  const current: Positioning['current'] = (success, failure) => {
    const answers = script.location?.positions ?? []
    const answer = answers[requests++] ?? answers.at(-1) ?? { code: 2 }
    queueMicrotask(() =>
      'code' in answer
        ? failure(answer)
        : success({ coords: { latitude: answer.lat, longitude: answer.lng } }),
    )
  }
  return {
    current,
    watch(success, failure, options) {
      let isWatching = true
      current(
        (position) => isWatching && success(position),
        (error) => isWatching && failure(error),
        options,
      )
      return () => {
        isWatching = false
      }
    },
    addressAt: async () => null,
  }
}

/** What the script leaves open is asked of the real atlas. */
export const doubleOfAtlas = (script: DeviceScript, real: typeof atlas): typeof atlas => ({
  countryAt: async (point) => script.location?.countryCode ?? real.countryAt(point),
  geoip: async () => script.location?.geoip ?? real.geoip(),
  async ask(path, query) {
    const { address, places } = script.location ?? {}
    if (path === 'address') return address ?? real.ask(path, query)
    if (!places) return real.ask(path, query)
    if (path === 'places') return places
    const place = places.find(({ placeID }) => path === `place/${encodeURIComponent(placeID)}`)
    return place && { ...place, name: place.primaryText }
  },
})
