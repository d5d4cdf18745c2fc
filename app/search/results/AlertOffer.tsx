import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import iconBell from '../../img/generated/ic_search_alert.png'
import { Button } from '../../ui/buttons/Button'
import { color, space, typography } from '../../ui/theme'

interface ButtonProps {
  mfKey: MessageKey
  buttonType?: 'positive' | 'negative'
  isRegistering?: boolean
  onPress(): void
}

function SearchAlertButton({ buttonType, isRegistering, ...button }: ButtonProps) {
  if (buttonType === 'negative') return <Button {...button} kind="text" textStyle={styles.noThanks} />
  return (
    <Button
      {...button}
      iconSource={iconBell}
      iconPosition="left"
      iconWidth={18}
      iconPadding={space.s}
      isLoading={isRegistering}
      style={styles.register}
    />
  )
}

interface Props {
  isEmpty: boolean
  /** An alert belongs to these results already. */
  hasAlert: boolean
  isRegistering: boolean
  onRegister(): void
  onNoThanks(): void
}

/** The end of the results: the offer to be told of what is listed later. */
export function AlertOffer({ isEmpty, hasAlert, isRegistering, onRegister, onNoThanks }: Props) {
  return (
    <View style={styles.offer}>
      <MFText
        mfKey={`page.search_item.label.footer.${isEmpty ? 'empty' : 'nonempty'}`}
        style={styles.title}
      />
      <MFText
        aria-live="polite"
        mfKey={`page.search_item.label.${hasAlert ? 'auto_added_alert' : 'get_free_alert'}`}
        style={styles.subtitle}
      />
      {hasAlert ? (
        <SearchAlertButton
          key="off"
          buttonType="negative"
          mfKey="page.search_item.label.no_thanks"
          onPress={onNoThanks}
        />
      ) : (
        <SearchAlertButton
          key="on"
          mfKey="page.search_item.label.get_a_free_alert"
          isRegistering={isRegistering}
          onPress={onRegister}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  offer: { alignItems: 'center', gap: space.s, paddingHorizontal: space.xs, paddingVertical: space.xxl },
  title: { ...typography.body, fontWeight: 'bold', textAlign: 'center' },
  subtitle: { ...typography.small, maxWidth: 275, color: color.textMuted, textAlign: 'center' },
  register: { width: 275, marginTop: space.s },
  noThanks: { ...typography.small, color: color.textMuted, textDecorationLine: 'underline' },
})
