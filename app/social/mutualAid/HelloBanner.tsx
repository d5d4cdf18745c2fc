import { StyleSheet, Text, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import pictureHeart from '../../img/generated/offer_help-heart.png'
import { Icon } from '../../ui/pictures/Icon'
import { color, space, typography } from '../../ui/theme'

/** Says at the top of a page whom the help is for. */
export function HelloBanner({ mfKey }: { mfKey: MessageKey }) {
  return (
    <View style={styles.banner}>
      <Icon source={pictureHeart} size={30} />
      <Text style={styles.text}>
        <MFText mfKey="page.mutual_aids.banner.message0" style={styles.hello} />
        <MFText mfKey={mfKey} />
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    backgroundColor: color.brandSoft,
  },
  text: { ...typography.small, flex: 1 },
  hello: { fontWeight: 'bold' },
})
