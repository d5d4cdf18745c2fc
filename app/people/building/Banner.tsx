import type { ReactNode } from 'react'
import { type ImageSourcePropType, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import { Icon } from '../../ui/pictures/Icon'
import { color, space, typography } from '../../ui/theme'

interface Props {
  picture: ImageSourcePropType
  mfKeyTitle: MessageKey
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** The head of a page that invites: a title and what follows it, centred on a picture. */
export const Banner = ({ picture, mfKeyTitle, style, children }: Props) => (
  <View style={[styles.banner, style]}>
    <Icon source={picture} style={styles.picture} />
    <MFText role="heading" mfKey={mfKeyTitle} style={styles.title} />
    {children}
  </View>
)

const styles = StyleSheet.create({
  banner: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.m,
    paddingVertical: space.xl,
    paddingHorizontal: 48,
    backgroundColor: color.brandSoft,
  },
  // `auto` rather than "100%", which a phone takes of the room inside the padding.
  picture: { position: 'absolute', inset: 0, width: 'auto', height: 'auto' },
  title: { ...typography.title, textAlign: 'center' },
})
