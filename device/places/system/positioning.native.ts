import * as Location from 'expo-location'
import type { PositionError, Positioning } from './positioning'

/** Expo's error codes and those of `PositionError`. Any other error means that the position is unavailable. */
const CODES: Record<string, number> = {
  ERR_LOCATION_UNAUTHORIZED: 1,
  // Google's services reject the request, or the phone lacks them.
  ERR_LOCATION_REQUEST_REJECTED: 4,
}

const errorOf = ({ code = '' }: { code?: string | number }): PositionError => ({
  code: typeof code === 'number' ? code : (CODES[code] ?? 2),
})

/** How to ask for a position. Rejects with the code of what stands in the way of one. */
async function waysToLocate(): Promise<Location.LocationOptions> {
  if (!(await Location.getForegroundPermissionsAsync()).granted) throw { code: 1 }
  const { locationServicesEnabled, networkAvailable } = await Location.getProviderStatusAsync()
  if (!locationServicesEnabled) throw { code: 5 }
  // With Google's Location Accuracy off, satellites find the phone, and nobody is asked to switch it on.
  const accuracy = networkAvailable ? Location.Accuracy.Balanced : Location.Accuracy.High
  return { accuracy, mayShowUserSettingsDialog: false }
}

export const positioning: Positioning = {
  async current(success, failure, { maximumAge = 0, timeout }) {
    const timer = timeout ? setTimeout(() => failure({ code: 3 }), timeout) : undefined
    const answer = await waysToLocate()
      .then(
        async (ways) =>
          (await Location.getLastKnownPositionAsync({ maxAge: maximumAge })) ??
          Location.getCurrentPositionAsync(ways),
      )
      .catch(errorOf)
    clearTimeout(timer)
    if ('coords' in answer) success(answer)
    else failure(answer)
  },
  watch(success, failure) {
    const watching = waysToLocate()
      .then((ways) => Location.watchPositionAsync(ways, success, () => failure({ code: 2 })))
      .catch((error) => failure(errorOf(error)))
    return () => watching.then((subscription) => subscription?.remove())
  },
  async addressAt({ lat, lng }) {
    const [address] = await Location.reverseGeocodeAsync({ latitude: lat, longitude: lng })
    if (!address) return null
    return {
      countryCode: address.isoCountryCode ?? undefined,
      route: address.street ?? undefined,
      postalCode: address.postalCode ?? undefined,
      sublocality: address.district ?? undefined,
      locality: address.city ?? undefined,
      city: address.city ?? address.subregion ?? undefined,
      formattedAddress: address.formattedAddress ?? undefined,
    }
  },
}
