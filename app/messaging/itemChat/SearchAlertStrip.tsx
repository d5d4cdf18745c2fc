import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'

interface Props {
  name: string
  enabled: boolean
  onRemove(): void
}

/** Explains a chat that nobody has begun: it is there because a search alert has found the listing. */
export function SearchAlertStrip({ name, enabled, onRemove }: Props) {
  const mfArgs = { NAME: name }
  return (
    <View style={styles.strip}>
      <MFText
        mfKey="page.inbox.label.your_alert_for_name_just_found_this"
        mfArgs={mfArgs}
        style={styles.text}
      />
      {enabled && (
        <Touchable hasText hitSlop={space.s} onPress={onRemove}>
          <MFText mfKey="page.product_details.label.remove_alert_for_" mfArgs={mfArgs} style={styles.link} />
        </Touchable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { alignItems: 'center', gap: space.xs, padding: space.s, backgroundColor: color.brandSoft },
  text: { ...typography.small, textAlign: 'center' },
  link: { ...typography.caption, color: color.brandText, textDecorationLine: 'underline' },
})
