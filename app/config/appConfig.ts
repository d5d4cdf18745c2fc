import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import { servedOrigin } from '../../device/core/origin'

// The bundler replaces each `process.env.EXPO_PUBLIC_…` where it stands, so every name is spelt out.
const origin = (process.env.EXPO_PUBLIC_ORIGIN || servedOrigin()).replace(/\/+$/, '')
const webRoot = process.env.EXPO_PUBLIC_WEB_ROOT || `${origin}/`

/**
 * The configuration of one build. `EXPO_PUBLIC_ORIGIN` alone points every address at one back end; a web app
 * without it talks to the server it came from. Keys are empty unless the build gives them, and what needs a
 * missing one stays off. Root addresses end with a slash.
 */
export const appConfig = {
  apiKey: process.env.EXPO_PUBLIC_API_KEY ?? '',
  endPoint: process.env.EXPO_PUBLIC_END_POINT || `${origin}/api/`,
  getSentryEndPoint: process.env.EXPO_PUBLIC_CRASH_REPORT_DSN ?? '',
  geoipEndPoint: process.env.EXPO_PUBLIC_GEOIP_END_POINT || `${origin}/json/`,
  disableCrashReports: process.env.EXPO_PUBLIC_DISABLE_CRASH_REPORTS === 'true',
  intercomAppId: process.env.EXPO_PUBLIC_INTERCOM_APP_ID ?? '',
  intercomAPIKey: process.env.EXPO_PUBLIC_INTERCOM_API_KEY ?? '',
  intercomAccessToken: process.env.EXPO_PUBLIC_INTERCOM_ACCESS_TOKEN ?? '',
  appBundleId: process.env.EXPO_PUBLIC_BUNDLE_ID || 'com.tolvane.app',
  appUriScheme: 'tolvane',
  branchRootUrl: process.env.EXPO_PUBLIC_LINK_ROOT || webRoot,
  universalLinkRootUrl: webRoot,
  categoryJobTypelessID: CATEGORY_IDS.jobs,
  categoryCarTypelessID: CATEGORY_IDS.cars,
  categoryPropertyTypelessID: CATEGORY_IDS.property,
  tolvaneWebRootUrl: webRoot,
  googleStaticMapApiKey: process.env.EXPO_PUBLIC_STATIC_MAP_KEY ?? '',
  googleGeocodeApiKey: process.env.EXPO_PUBLIC_GEOCODE_KEY ?? '',

  // Outside pages that texts link to.
  mutualAidHelpUrl:
    process.env.EXPO_PUBLIC_MUTUAL_AID_HELP_URL ||
    'https://www.gov.uk/government/get-involved/take-part/volunteer',
  paypalSafetyUrl: process.env.EXPO_PUBLIC_PAYPAL_SAFETY_URL || 'https://www.paypal.com/uk/security',
  paypalFeesUrl:
    process.env.EXPO_PUBLIC_PAYPAL_FEES_URL || 'https://www.paypal.com/uk/webapps/mpp/paypal-fees',
  paypalActivityUrl:
    process.env.EXPO_PUBLIC_PAYPAL_ACTIVITY_URL || 'https://www.paypal.com/myaccount/activities',
  paypalSellerProtectionUrl:
    process.env.EXPO_PUBLIC_PAYPAL_SELLER_PROTECTION_URL ||
    'https://www.paypal.com/uk/legalhub/seller-protection',

  // For the device's facilities.
  mapKey: process.env.EXPO_PUBLIC_MAP_KEY ?? '',
  pushPublicKey: process.env.EXPO_PUBLIC_PUSH_PUBLIC_KEY ?? '',
  signInRoot: process.env.EXPO_PUBLIC_SIGN_IN_ROOT || `${origin}/`,
  storeUrl: process.env.EXPO_PUBLIC_STORE_URL ?? '',
} as const
