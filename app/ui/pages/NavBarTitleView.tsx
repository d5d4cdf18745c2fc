import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import { FittingText } from '../FittingText'
import { Icon } from '../pictures/Icon'
import { color } from '../theme'
import { ScreenHeading } from './ScreenHeading'

const SMALLEST_FONT_SIZE = 11

export interface TitleProps {
  mfKeyTitle?: MessageKey
  mfArgsTitle?: MessageArgs
  preformattedTitle?: string
  titleColor?: string
  titleFontSize?: number
  iconSource?: ImageSourcePropType
}

/** A title in smaller type when it would not fit, and on two lines when even that is too long. */
export function NavBarTitleView({
  mfKeyTitle,
  mfArgsTitle,
  preformattedTitle,
  titleColor = color.heading,
  titleFontSize = 17,
  iconSource,
}: TitleProps) {
  const textAlign = deviceInfo.isIOS ? 'center' : 'left'
  return (
    <View style={styles.row}>
      {iconSource && <Icon source={iconSource} />}
      <FittingText
        as={ScreenHeading}
        mfKey={mfKeyTitle}
        mfArgs={mfArgsTitle}
        preformatted={preformattedTitle}
        fontSize={titleFontSize}
        smallestFontSize={SMALLEST_FONT_SIZE}
        style={{ fontWeight: 'bold', textAlign, color: titleColor }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
})
