import { StyleSheet } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import { color, space, typography } from '../../ui/theme'

export const ListSectionHeader = ({ mfKey }: { mfKey: MessageKey }) => (
  <MFText role="heading" mfKey={mfKey} style={styles.header} />
)

const styles = StyleSheet.create({
  header: {
    ...typography.caption,
    fontWeight: 'bold',
    paddingHorizontal: space.l,
    paddingVertical: 6,
    backgroundColor: color.ground,
  },
})
