import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { color, radius, space, typography } from '../../ui/theme'
import { getUploadProgress } from '../item/sellItem'

const connector = connectTo((state) => ({ progress: getUploadProgress(state) }))

function Overlay({ progress }: ConnectedProps<typeof connector>) {
  if (progress === null || progress >= 1) return <LoadingOverlay />
  const PERCENT = Math.floor(progress * 100)
  return (
    <LoadingOverlay>
      <View style={styles.card}>
        <MFText mfKey="page.sell_item.label.uploading_percent" mfArgs={{ PERCENT }} style={styles.text} />
        <View
          role="progressbar"
          aria-label={translate('page.sell_item.label.uploading')}
          aria-valuenow={PERCENT}
          style={styles.track}
        >
          <View style={[styles.sent, { width: `${PERCENT}%` }]} />
        </View>
      </View>
    </LoadingOverlay>
  )
}

/** Covers the form after Done, and shows how far the uploads have come. */
export const SendingOverlay = connector(Overlay)

const styles = StyleSheet.create({
  card: {
    width: 240,
    gap: space.m,
    padding: space.xl,
    borderRadius: radius.card,
    backgroundColor: color.surface,
  },
  text: { ...typography.body, textAlign: 'center' },
  track: { height: 6, overflow: 'hidden', borderRadius: 3, backgroundColor: color.hairline },
  sent: { height: '100%', backgroundColor: color.brand },
})
