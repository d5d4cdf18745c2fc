import { setStringAsync } from 'expo-clipboard'
import * as MailComposer from 'expo-mail-composer'
import * as Sms from 'expo-sms'
import { openAuthSessionAsync, openBrowserAsync } from 'expo-web-browser'
import { AppState, Linking } from 'react-native'
import { settings } from '../../core/settings'
import type { Outside } from './outside'

/** The app is in front again a moment before it hears of the link that brought it there. */
const LATE_LINK_MS = 500

/** Over the app, whose icon then leads back to the page: people look at another app before they pay. */
const OVER_THE_APP = { createTask: false }

const canOpen = (address: string) => Linking.canOpenURL(address).catch(() => false)

export const outside: Outside = {
  launchLink: () => Linking.getInitialURL(),
  watchLinks: (onLink) => Linking.addEventListener('url', ({ url }) => onLink(url)),
  forgetLink() {},
  openableForm: async (address) => ((await canOpen(address)) ? address : null),
  open: (address) => Linking.openURL(address),
  async showPage(url) {
    await openBrowserAsync(url)
  },
  async visit({ url, isSignIn, endsAt }) {
    if (isSignIn) {
      const result = await openAuthSessionAsync(
        url,
        `${settings().appUriScheme}://return_signin`,
        OVER_THE_APP,
      )
      return result.type === 'success' && endsAt(result.url) ? result.url : null
    }
    return new Promise((resolve) => {
      const end = (address: string | null) => {
        links.remove()
        states.remove()
        resolve(address)
      }
      const links = Linking.addEventListener('url', (link) => endsAt(link.url) && end(link.url))
      const states = AppState.addEventListener('change', (state) => {
        if (state === 'active') setTimeout(() => end(null), LATE_LINK_MS)
      })
      openBrowserAsync(url, OVER_THE_APP).catch(() => end(null))
    })
  },
  isInStore: () => true,
  async openStore() {
    const { appBundleId, storeUrl } = settings()
    await Linking.openURL(`market://details?id=${appBundleId}`).catch(() => Linking.openURL(storeUrl))
  },
  async copy(text) {
    await setStringAsync(text)
  },
  shareTargets: async () => ({
    facebook: await canOpen('fb://'),
    whatsapp: await canOpen('whatsapp://send'),
    messenger: await canOpen('fb-messenger://'),
    twitter: await canOpen('twitter://'),
    instagram: await canOpen('instagram://'),
    email: await MailComposer.isAvailableAsync(),
    sms: await Sms.isAvailableAsync(),
    nativeShare: true,
  }),
  // The keyboard suggests the code.
  readSmsCode: async () => null,
}
