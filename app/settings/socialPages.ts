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
  /** Null when the remote options name no usable page. */
  address(): Promise<string | null>
  /** A web address needs none: some browser is always there. */
  mfKeyCannotOpen?: MessageKey
}

/**
 * The remote options keep these values in the device's storage. Encoded, a value is never more than one part of the
 * address.
 */
async function completed(beginning: string, stored: Promise<string | null>) {
  const value = await stored
  return value ? beginning + encodeURIComponent(value) : null
}

const httpsOnly = (url: string | null) => (url?.startsWith('https://') ? url : null)

export const SOCIAL_PAGES: readonly SocialPage[] = [
  {
    mfKey: 'page.settings.label.follow_tolvane_on_instagram',
    icon: iconInstagram,
    address: () => completed('instagram://user?username=', storage.getTolvaneInstagram()),
    mfKeyCannotOpen: 'page.settings.label.cannot_open_instagram',
  },
  {
    mfKey: 'page.settings.label.follow_tolvane_on_snapchat',
    icon: iconSnapchat,
    address: () => completed('https://www.snapchat.com/add/', storage.getTolvaneSnapchat()),
  },
  {
    mfKey: 'page.settings.label.like_tolvane_on_facebook',
    icon: iconFacebook,
    address: () =>
      deviceInfo.isIOS
        ? completed('fb://profile/', storage.getTolvaneFacebookId())
        : completed('fb://facewebmodal/f?href=', storage.getTolvaneFacebookUrl().then(httpsOnly)),
    mfKeyCannotOpen: 'page.settings.label.cannot_open_facebook',
  },
  {
    mfKey: 'page.settings.label.follow_tolvane_on_pinterest',
    icon: iconPinterest,
    address: () => completed('pinterest://user/', storage.getTolvanePinterest()),
    mfKeyCannotOpen: 'page.settings.label.cannot_open_pinterest',
  },
  {
    mfKey: 'page.settings.label.follow_tolvane_on_twitter',
    icon: iconTwitter,
    address: () => completed('twitter://user?screen_name=', storage.getTolvaneTwitter()),
    mfKeyCannotOpen: 'page.settings.label.cannot_open_twitter',
  },
]

export const openSocialPage =
  ({ address, mfKeyCannotOpen }: SocialPage): AsyncThunk =>
  async (dispatch) => {
    const url = await address()
    const isOpened = url !== null && (await openUrl(url))
    if (!isOpened && mfKeyCannotOpen) dispatch(alertAction.ok({ mfKeyTitle: mfKeyCannotOpen }))
  }
