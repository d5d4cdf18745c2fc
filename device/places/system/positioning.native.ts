import * as Location from 'expo-location'
import { ignore } from '../../core/settling'
import type { Positioning } from './positioning'

/** The code of what stands in the way of a position, if anything does. */
async function obstacle() {
  if (!(await Location.getForegroundPermissionsAsync()).granted) return 1
  return (await Location.hasServicesEnabledAsync()) ? undefined : 5
}

export const positioning: Positioning = {
  async current(success, failure, { maximumAge = 0, timeout }) {
    const timer = timeout ? setTimeout(() => failure({ code: 3 }), timeout) : undefined
    const code = await obstacle().catch(() => 2)
    const position = code
      ? undefined
      : ((await Location.getLastKnownPositionAsync({ maxAge: maximumAge }).catch(ignore)) ??
        (await Location.getCurrentPositionAsync().catch(ignore)))
    clearTimeout(timer)
    if (position) success(position)
    else failure({ code: code ?? 2 })
  },
  watch(success, failure) {
    const unavailable = () => failure({ code: 2 })
    const watching = obstacle()
      .then(async (code) =>
        code ? failure({ code }) : Location.watchPositionAsync({}, success, unavailable),
      )
      .catch(unavailable)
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
