import { type BrowserContextOptions, devices } from 'playwright-core'
import { DEFAULT_HOME_PLACE } from '../../backend/settings'

/** A phone among the example listings that has already let the app know where it is. */
export const PHONE: BrowserContextOptions = {
  ...devices['Pixel 7'],
  deviceScaleFactor: 1,
  locale: 'en-GB',
  geolocation: { latitude: DEFAULT_HOME_PLACE.lat, longitude: DEFAULT_HOME_PLACE.lng },
  permissions: ['geolocation'],
}
