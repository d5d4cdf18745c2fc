import type { Position, Positioning } from './positioning'

/** The browser's own object has getters only, and would be empty once stored or copied. */
const plain = ({ coords: { latitude, longitude } }: Position) => ({ coords: { latitude, longitude } })

export const positioning: Positioning = {
  current(success, failure, options) {
    if (!navigator.geolocation) return failure({ code: 2 })
    navigator.geolocation.getCurrentPosition(
      (position) => success(plain(position)),
      ({ code }) => failure({ code }),
      options,
    )
  },
  watch(success, failure, options) {
    if (!navigator.geolocation) failure({ code: 2 })
    const id = navigator.geolocation?.watchPosition(
      (position) => success(plain(position)),
      ({ code }) => failure({ code }),
      options,
    )
    return () => navigator.geolocation?.clearWatch(id)
  },
  addressAt: async () => null,
}
