import { SOCIAL_PROVIDERS, type SocialProvider } from '../contract/people/account'
import type { Settings } from './settings'

/** Those with whom people can sign in. In development a stand-in plays whoever is not set up. */
export const offeredSignIns = ({ development }: Settings): SocialProvider[] =>
  SOCIAL_PROVIDERS.filter(() => development)

export const offersPayPal = ({ development }: Settings) => development
