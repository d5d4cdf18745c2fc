import { channelMark } from '../marks'
import { type PictureTable, shaded } from '../recipes'

/** A channel's white sign for its row and for its circle; the button brings the colour. */
const channel = (key: keyof typeof channelMark, rowName = `icon_${key}_white`): PictureTable => ({
  [rowName]: shaded(channelMark[key](30)),
  [`ic-share-circle-${key}`]: shaded(channelMark[key](32)),
})

export const sharing: PictureTable = {
  ...channel('facebook'),
  ...channel('whatsapp'),
  ...channel('instagram'),
  ...channel('messenger'),
  ...channel('email'),
  ...channel('sms'),
  ...channel('twitter'),
  ...channel('copy_link'),
  ...channel('tolvane', 'icon_tolvane'),
  ...channel('native_share', 'icon_native_share'),
}
