import { composeAsync, MailComposerStatus } from 'expo-mail-composer'
import { shareAsync } from 'expo-sharing'
import { sendSMSAsync } from 'expo-sms'
import { Linking, Share } from 'react-native'
import type { Sharing } from './sharing'

const open = (address: string) => Linking.openURL(address).then(() => true)

export const sharing: Sharing = {
  native_share: async ({ title, text }) =>
    (await Share.share({ title, message: text })).action === Share.sharedAction,
  async email({ title, text, html }) {
    const { status } = await composeAsync({ subject: title, body: html ?? text, isHtml: html !== undefined })
    return status !== MailComposerStatus.CANCELLED
  },
  sms: async ({ text, e164 }) => (await sendSMSAsync(e164 ? [e164] : [], text)).result !== 'cancelled',
  whatsapp: ({ text }) => open(`whatsapp://send?text=${encodeURIComponent(text)}`),
  messenger: ({ url }) => open(`fb-messenger://share?link=${encodeURIComponent(url)}`),
  picture: (localUrl) => shareAsync(localUrl).then(() => true),
}
