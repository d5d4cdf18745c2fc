import { type CityResponse, open, type Reader, validate } from 'maxmind'
import type { NetworkPosition } from '../../contract/listings/places'
import type { Settings } from '../settings'
import { addressInGazetteer } from './gazetteer'

/** The open databases, by file. A newer version of a file is taken over while the server runs. */
const databases = new Map<string, Promise<Reader<CityResponse>>>()

/** Fails when the file is missing or is no such database. */
export async function openNetworkDatabase({ networkDatabase }: Settings) {
  if (!networkDatabase) return undefined
  const opened =
    databases.get(networkDatabase) ??
    open<CityResponse>(networkDatabase, { watchForUpdates: true, watchForUpdatesNonPersistent: true }).catch(
      ({ message }) => {
        throw new Error(`The file that GEOIP_DATABASE names cannot be opened: ${message}`)
      },
    )
  databases.set(networkDatabase, opened)
  return opened
}

/** A network that has no place in the database is taken to be at the home place. */
export async function positionOf(network: string, settings: Settings): Promise<NetworkPosition> {
  // Of an IPv6 address only its beginning is known.
  const address = network.includes(':') ? `${network}::` : network
  const found = validate(address) ? (await openNetworkDatabase(settings))?.get(address) : undefined
  if (found?.location) {
    const { latitude, longitude } = found.location
    return { latitude, longitude, country_code: found.country?.iso_code, city: found.city?.names.en }
  }
  const { lat: latitude, lng: longitude } = settings.homePlace
  const { countryCode, city, name } = addressInGazetteer(settings.homePlace)
  return { latitude, longitude, country_code: countryCode, city: city ?? name }
}
