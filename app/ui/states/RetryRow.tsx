import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import { Button } from '../buttons/Button'
import { color, space, typography } from '../theme'

/** For a list that has rows but could not get more, or newer ones. */
export function RetryRow({ mfKey, onRetry }: { mfKey: MessageKey; onRetry(): void }) {
  return (
    <View role="alert" style={styles.retry}>
      <MFText mfKey={mfKey} style={styles.retryText} />
      <Button kind="text" mfKey="interface.try_again" textStyle={styles.retryTitle} onPress={onRetry} />
    </View>
  )
}

const styles = StyleSheet.create({
  retry: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: space.l,
    backgroundColor: color.brandSoft,
  },
  retryText: { ...typography.small, flex: 1 },
  retryTitle: { fontSize: typography.small.fontSize },
})
