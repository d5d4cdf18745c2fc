import { SOCIAL_PROVIDERS, type SocialProvider } from '../contract/people/account'
import type { Settings } from './settings'

/** In development a stand-in plays each provider that is not set up. */
export const isPlayed = (settings: Settings, provider: SocialProvider) =>
  settings.development && !settings[provider]

/** The providers with which people can sign in. */
export const offeredSignIns = (settings: Settings): SocialProvider[] =>
  SOCIAL_PROVIDERS.filter((provider) => settings[provider] || isPlayed(settings, provider))

/** With its settings PayPal itself takes the payments, also in development. */
export const offersPayPal = ({ development, payPal }: Settings) => development || !!payPal
