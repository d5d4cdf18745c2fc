import type { ImageSourcePropType } from 'react-native'
import { openUrl } from '../../device/outside/openUrl'
import { deviceInfo } from '../../device/phone/platform'
import type { MessageKey } from '../i18n/translate'
import iconFacebook from '../img/generated/icon_settings_facebook.png'
import iconInstagram from '../img/generated/icon_settings_instagram.png'
import iconPinterest from '../img/generated/icon_settings_pinterest.png'
import iconSnapchat from '../img/generated/icon_settings_snapchat.png'
import iconTwitter from '../img/generated/icon_settings_twitter.png'
import type { AsyncThunk } from '../store/action'
import { alertAction } from '../store/alerts/alertAction'
import { storage } from '../store/storage/storage'

interface SocialPage {
  mfKey: MessageKey
  icon: ImageSourcePropType
  /** The remote options keep the handles in the device's storage. */
  address(): Promise<string>
  /** A web address needs none: some browser is always there. */
  mfKeyCannotOpen?: MessageKey
}

export const SOCIAL_PAGES: readonly SocialPage[] = [
  {
    mfKey: 'page.settings.label.follow_tolvane_on_instagram',
    icon: iconInstagram,
    address: async () => `instagram://user?username=${await storage.getTolvaneInstagram()}`,
    mfKeyCannotOpen: 'page.settings.label.cannot_open_instagram',
  },
  {
    mfKey: 'page.settings.label.follow_tolvane_on_snapchat',
    icon: iconSnapchat,
    address: async () => `https://www.snapchat.com/add/${await storage.getTolvaneSnapchat()}`,
  },
  {
    mfKey: 'page.settings.label.like_tolvane_on_facebook',
    icon: iconFacebook,
    address: async () =>
      deviceInfo.isIOS
        ? `fb://profile/${await storage.getTolvaneFacebookId()}`
        : `fb://facewebmodal/f?href=${await storage.getTolvaneFacebookUrl()}`,
    mfKeyCannotOpen: 'page.settings.label.cannot_open_facebook',
  },
  {
    mfKey: 'page.settings.label.follow_tolvane_on_pinterest',
    icon: iconPinterest,
    address: async () => `pinterest://user/${await storage.getTolvanePinterest()}`,
    mfKeyCannotOpen: 'page.settings.label.cannot_open_pinterest',
  },
  {
    mfKey: 'page.settings.label.follow_tolvane_on_twitter',
    icon: iconTwitter,
    address: async () => `twitter://user?screen_name=${await storage.getTolvaneTwitter()}`,
    mfKeyCannotOpen: 'page.settings.label.cannot_open_twitter',
  },
]

export const openSocialPage =
  ({ address, mfKeyCannotOpen }: SocialPage): AsyncThunk =>
  async (dispatch) => {
    const isOpened = await openUrl(await address())
    if (!isOpened && mfKeyCannotOpen) dispatch(alertAction.ok({ mfKeyTitle: mfKeyCannotOpen }))
  }
