import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import iconPin from '../../img/generated/ic_pin_feedback_batch_pin.png'
import iconPinOnBrand from '../../img/generated/ic_pin_feedback_button.png'
import apple from '../../img/generated/verification_apple.png'
import email from '../../img/generated/verification_email.png'
import facebook from '../../img/generated/verification_facebook.png'
import google from '../../img/generated/verification_google.png'
import location from '../../img/generated/verification_location.png'
import mobile from '../../img/generated/verification_mobile.png'
import { Button } from '../../ui/buttons/Button'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import type { VerifiedType } from './trustRows'

const PICTURES = { mobile, facebook, apple, google, email, location }

interface Pressed {
  onPress(): void
}

export const trustCard = {
  padding: space.m,
  borderRadius: radius.card,
  backgroundColor: color.surface,
} as const

export function PinFeedbackBadge({ onPress }: Pressed) {
  return (
    <Touchable hasText hitSlop={space.xs} style={styles.badge} onPress={() => onPress()}>
      <Icon source={iconPin} />
      <MFText mfKey="page.profile.trust_list.label.pin_feedback" style={styles.link} />
    </Touchable>
  )
}

export function TryPinFeedbackCard({ onPress }: Pressed) {
  return (
    <View style={styles.prompt}>
      <MFText
        role="heading"
        mfKey="page.profile.trust_list.label.try_pin_feedback.header"
        style={styles.heading}
      />
      <MFText mfKey="page.profile.trust_list.label.try_pin_feedback.body" style={styles.centred} />
      <Button
        mfKey="page.profile.trust_list.label.pin_feedback"
        inlineIconSource={iconPinOnBrand}
        inlineIconPosition="left"
        inlineIconStyle={styles.buttonIcon}
        style={styles.button}
        onPress={onPress}
      />
    </View>
  )
}

export function VerificationCell({ verifiedType, name }: { verifiedType: VerifiedType; name: string }) {
  return (
    <View style={styles.verification}>
      <Icon source={PICTURES[verifiedType]} />
      <MFText
        mfKey={`page.profile.trust_list.label.verification.${verifiedType}`}
        mfArgs={{ NAME: name }}
        style={styles.verified}
      />
    </View>
  )
}

export function VerifyEmailCell({ onPress }: Pressed) {
  return (
    <View style={styles.prompt}>
      <MFText mfKey="page.profile.trust_list.label.verify.email" style={styles.centred} />
      <Touchable hasText hitSlop={space.m} onPress={() => onPress()}>
        <MFText
          mfKey="page.profile.trust_list.label.tap.verify.email"
          style={[styles.centred, styles.link]}
        />
      </Touchable>
    </View>
  )
}

const styles = StyleSheet.create({
  badge: {
    alignSelf: 'flex-end',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.chip,
    backgroundColor: color.surface,
  },
  link: { ...typography.small, fontWeight: 'bold', color: color.brandText },
  prompt: { ...trustCard, alignItems: 'center', gap: space.s, padding: space.l },
  heading: { ...typography.title, textAlign: 'center' },
  centred: { ...typography.small, textAlign: 'center' },
  button: { marginTop: space.s },
  buttonIcon: { marginRight: space.s },
  verification: { ...trustCard, flexDirection: 'row', alignItems: 'center', gap: space.m },
  verified: { ...typography.small, flex: 1 },
})
