import { expect, test } from 'vitest'
import { readSettings } from '../settings'
import { demandOwnSite } from './ownSite'
import type { Request } from './router'

test.each([
  [{}, true],
  [{ 'sec-fetch-site': 'same-origin' }, true],
  [{ 'sec-fetch-site': 'cross-site', origin: 'https://app.example' }, true],
  [{ 'sec-fetch-site': 'cross-site', referer: 'https://app.example/i/bike' }, true],
  [{ 'sec-fetch-site': 'cross-site', origin: 'https://other.example' }, false],
  [{ 'sec-fetch-site': 'cross-site', origin: 'null' }, false],
  [{ 'sec-fetch-site': 'cross-site' }, false],
])('a request with %j is let in: %s', (headers, isLetIn) => {
  const settings = readSettings({ APP_ORIGINS: 'https://app.example' })
  const demand = () => demandOwnSite({ headers } as Request, settings)
  if (isLetIn) expect(demand).not.toThrow()
  else expect(demand).toThrow()
})
