import { settings } from '../../core/settings'
import type { Point } from '../geo'

/** Start-up waits for the answer. */
const GEOIP_TIMEOUT_MS = 8000

/** Where knowledge of places comes from, on both sides alike. */
export const atlas = {
  async countryAt({ lat, lng }: Point) {
    const { iso1A2Code } = await import('@rapideditor/country-coder')
    return iso1A2Code([lng, lat], { level: 'territory' })
  },
  async geoip(): Promise<unknown> {
    const response = await fetch(settings().geoipEndPoint, { signal: AbortSignal.timeout(GEOIP_TIMEOUT_MS) })
    return response.ok ? response.json() : null
  },
  /** Asks the back end below `geo/`. */
  ask(path: string, query: Record<string, string | number | null | undefined> = {}) {
    const given = Object.entries(query).flatMap(([name, value]) =>
      value == null ? [] : [[name, String(value)]],
    )
    return settings().call(`geo/${path}${given.length > 0 ? `?${new URLSearchParams(given)}` : ''}`, {
      method: 'GET',
    })
  },
}
