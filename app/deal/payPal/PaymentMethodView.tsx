import { StyleSheet, View } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { MFText } from '../../i18n/MFText'
import iconCash from '../../img/generated/ic_payment_cash.png'
import iconPayPal from '../../img/generated/ic_payment_paypal.png'
import logo from '../../img/generated/img_paypal_logo.png'
import { Button } from '../../ui/buttons/Button'
import { DialogButtonRow, DialogCard } from '../../ui/dialogs/DialogCard'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, typography } from '../../ui/theme'
import { PaypalBenefitsView } from './PaypalBenefitsView'

interface Props {
  isMyProduct?: boolean
  /** An item that is shipped cannot be paid in cash. */
  paypalOnly?: boolean
  /** In percent. */
  paypalCommission: string
  onPressPaymentMethodCash(): void
  onPressPaymentMethodPaypal(): void
  onPressPaymentMethodClose(): void
  onPressLink?(url: string): void
}

const WITH_ICON = { inlineIconPosition: 'left', inlineIconStyle: { marginRight: space.s } } as const

/** The sheet that asks how an offer is to be paid. It decides nothing itself. */
export function PaymentMethodView({ isMyProduct, paypalOnly, ...props }: Props) {
  const role = isMyProduct ? 'seller' : 'buyer'
  const { isSmallScreen } = deviceInfo
  const payPalButton = (
    <Button
      {...WITH_ICON}
      mfKey={paypalOnly ? 'view.payment_method.continue' : 'view.payment_method.paypal'}
      inlineIconSource={iconPayPal}
      onPress={props.onPressPaymentMethodPaypal}
    />
  )
  return (
    <DialogCard
      kind="sheet"
      mfKeyTitle={paypalOnly ? `view.payment_method.title.paypal_only.${role}` : 'view.payment_method.title'}
      footer={
        paypalOnly ? (
          payPalButton
        ) : (
          <DialogButtonRow>
            <Button
              {...WITH_ICON}
              kind="secondary"
              mfKey="view.payment_method.cash"
              inlineIconSource={iconCash}
              onPress={props.onPressPaymentMethodCash}
            />
            {payPalButton}
          </DialogButtonRow>
        )
      }
      onBack={props.onPressPaymentMethodClose}
    >
      <View style={styles.benefits}>
        <View style={styles.head}>
          <Icon source={logo} size={isSmallScreen ? 24 : 32} />
          <MFText
            mfKey={`view.payment_method.paypal_benefits${paypalOnly && !isMyProduct ? '.buyer.shipping' : ''}`}
            style={[isSmallScreen ? typography.small : typography.body, styles.heading]}
          />
        </View>
        <PaypalBenefitsView
          myRole={role}
          feeString={`${props.paypalCommission}%`}
          hideProtection={!paypalOnly}
          transactionMethod={paypalOnly ? 'shipping' : 'face_to_face'}
          isSmallScreen={isSmallScreen}
          onPressLink={props.onPressLink}
        />
      </View>
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  benefits: {
    gap: space.m,
    marginVertical: space.xs,
    padding: space.l,
    borderRadius: radius.card,
    backgroundColor: color.ground,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  heading: { flex: 1, fontWeight: 'bold', color: color.heading },
})
