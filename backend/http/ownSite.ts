import { notAllowed } from '../refusals'
import type { Settings } from '../settings'
import type { Request } from './router'

const originOf = (address = '') => (URL.canParse(address) ? new URL(address).origin : undefined)

/** Refuses what the pages of others ask for. Only browsers tell whose page asks. */
export function demandOwnSite({ headers }: Request, { appOrigins = [] }: Settings) {
  if (headers['sec-fetch-site'] !== 'cross-site') return
  const asker = originOf(headers.origin ?? headers.referer)
  if (!asker || !appOrigins.map(originOf).includes(asker)) throw notAllowed()
}
