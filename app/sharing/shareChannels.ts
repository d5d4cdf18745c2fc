import type { ImageSourcePropType } from 'react-native'
import type { MessageKey } from '../i18n/translate'
import circleCopyLink from '../img/generated/ic-share-circle-copy_link.png'
import circleEmail from '../img/generated/ic-share-circle-email.png'
import circleFacebook from '../img/generated/ic-share-circle-facebook.png'
import circleInstagram from '../img/generated/ic-share-circle-instagram.png'
import circleMessenger from '../img/generated/ic-share-circle-messenger.png'
import circleNativeShare from '../img/generated/ic-share-circle-native_share.png'
import circleSms from '../img/generated/ic-share-circle-sms.png'
import circleDirectChat from '../img/generated/ic-share-circle-tolvane.png'
import circleTwitter from '../img/generated/ic-share-circle-twitter.png'
import circleWhatsapp from '../img/generated/ic-share-circle-whatsapp.png'
import rowCopyLink from '../img/generated/icon_copy_link_white.png'
import rowEmail from '../img/generated/icon_email_white.png'
import rowFacebook from '../img/generated/icon_facebook_white.png'
import rowInstagram from '../img/generated/icon_instagram_white.png'
import rowMessenger from '../img/generated/icon_messenger_white.png'
import rowNativeShare from '../img/generated/icon_native_share.png'
import rowSms from '../img/generated/icon_sms_white.png'
import rowDirectChat from '../img/generated/icon_tolvane.png'
import rowTwitter from '../img/generated/icon_twitter_white.png'
import rowWhatsapp from '../img/generated/icon_whatsapp_white.png'
import type { InstalledApps } from '../store/appLevel/app'
import { TOLVANE_RED } from '../store/vocabulary/colors'

export interface ShareButtonLook {
  backgroundColor: string
  mfKeyRow: MessageKey
  mfKeyCircle: MessageKey
  rowIcon: ImageSourcePropType
  circleIcon: ImageSourcePropType
}

/** In the order in which panels show them. */
export const SHARE_CHANNELS = [
  {
    key: 'facebook',
    installedFlag: 'facebook',
    backgroundColor: '#4C78BF',
    mfKeyRow: 'view.share.label.share_on_facebook',
    mfKeyCircle: 'proper_noun.facebook',
    rowIcon: rowFacebook,
    circleIcon: circleFacebook,
  },
  {
    key: 'whatsapp',
    installedFlag: 'whatsapp',
    backgroundColor: '#5ED468',
    mfKeyRow: 'view.share.label.share_on_whatsapp',
    mfKeyCircle: 'proper_noun.whatsapp',
    rowIcon: rowWhatsapp,
    circleIcon: circleWhatsapp,
  },
  {
    key: 'instagram',
    installedFlag: 'instagram',
    backgroundColor: '#E53763',
    mfKeyRow: 'view.share.label.share_on_instagram',
    mfKeyCircle: 'proper_noun.instagram',
    rowIcon: rowInstagram,
    circleIcon: circleInstagram,
  },
  {
    key: 'messenger',
    installedFlag: 'messenger',
    backgroundColor: '#3E87FB',
    mfKeyRow: 'view.share.label.share_on_messenger',
    mfKeyCircle: 'proper_noun.messenger',
    rowIcon: rowMessenger,
    circleIcon: circleMessenger,
  },
  {
    key: 'email',
    installedFlag: 'email',
    backgroundColor: '#4A90E2',
    mfKeyRow: 'view.share.label.share_via_email',
    mfKeyCircle: 'noun.email',
    rowIcon: rowEmail,
    circleIcon: circleEmail,
  },
  {
    key: 'sms',
    installedFlag: 'sms',
    backgroundColor: '#64C463',
    mfKeyRow: 'view.share.label.share_via_sms',
    mfKeyCircle: 'noun.sms',
    rowIcon: rowSms,
    circleIcon: circleSms,
  },
  {
    key: 'twitter',
    installedFlag: 'twitter',
    backgroundColor: '#59CBEF',
    mfKeyRow: 'view.share.label.share_on_twitter',
    mfKeyCircle: 'proper_noun.twitter',
    rowIcon: rowTwitter,
    circleIcon: circleTwitter,
  },
  {
    key: 'direct_chat',
    installedFlag: 'directChat',
    backgroundColor: TOLVANE_RED,
    mfKeyRow: 'view.share.label.share_to_tolvane',
    mfKeyCircle: 'noun.tolvane',
    rowIcon: rowDirectChat,
    circleIcon: circleDirectChat,
  },
  {
    key: 'copy_link',
    installedFlag: 'copyLink',
    backgroundColor: '#9A9A9A',
    mfKeyRow: 'view.share.label.copy_link_to_clipboard',
    mfKeyCircle: 'view.share.label.copy_link',
    rowIcon: rowCopyLink,
    circleIcon: circleCopyLink,
  },
  {
    key: 'native_share',
    installedFlag: 'nativeShare',
    backgroundColor: '#9A9A9A',
    mfKeyRow: 'view.share.label.share_elsewhere',
    mfKeyCircle: 'noun.others',
    rowIcon: rowNativeShare,
    circleIcon: circleNativeShare,
  },
] as const satisfies readonly (ShareButtonLook & { key: string; installedFlag: keyof InstalledApps })[]

export type ShareChannel = (typeof SHARE_CHANNELS)[number]['key']

export const offeredChannels = (installedApps: InstalledApps, excluded: readonly ShareChannel[]) =>
  SHARE_CHANNELS.filter(({ key, installedFlag }) => installedApps[installedFlag] && !excluded.includes(key))
