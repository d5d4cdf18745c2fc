import type { ReactNode } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import type { TransactionMethod } from '../../../contract/deals/deals'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import cardAmex from '../../img/generated/ic_card_amex.png'
import cardDiscover from '../../img/generated/ic_card_discover.png'
import cardMastercard from '../../img/generated/ic_card_mastercard.png'
import cardVisa from '../../img/generated/ic_card_visa.png'
import iconCard from '../../img/generated/ic_paypal_card.png'
import iconFee from '../../img/generated/ic_paypal_fee.png'
import iconFraud from '../../img/generated/ic_paypal_fraud.png'
import iconProtect from '../../img/generated/ic_paypal_protect.png'
import iconReassure from '../../img/generated/ic_paypal_reassure.png'
import iconSecure from '../../img/generated/ic_paypal_secure.png'
import { Icon } from '../../ui/pictures/Icon'
import { color, space, typography } from '../../ui/theme'

interface Props {
  myRole: 'buyer' | 'seller'
  /** The commission as it is shown, such as "10%". */
  feeString: string
  hideProtection?: boolean
  transactionMethod?: TransactionMethod
  isSmallScreen?: boolean
  onPressLink?(url: string): void
}

const CARDS = [cardMastercard, cardVisa, cardAmex, cardDiscover]

/** What paying by PayPal does for a buyer or a seller. */
export function PaypalBenefitsView(props: Props) {
  const {
    myRole,
    feeString,
    hideProtection,
    transactionMethod = 'face_to_face',
    isSmallScreen,
    onPressLink,
  } = props
  const renderRow = (icon: ImageSourcePropType, mfKey: MessageKey, below?: ReactNode) => (
    <View role="listitem" style={styles.row}>
      <Icon source={icon} size={isSmallScreen ? 24 : 32} />
      <View style={styles.words}>
        <MFText
          parseLink
          mfKey={mfKey}
          mfArgs={{ FEE_STRING: feeString }}
          style={isSmallScreen ? typography.caption : typography.small}
          linkStyle={styles.link}
          onPressLink={onPressLink}
        />
        {below}
      </View>
    </View>
  )
  return (
    <View role="list" style={{ gap: isSmallScreen ? space.s : space.m }}>
      {!hideProtection && renderRow(iconProtect, `view.payment_method.paypal_protect.${myRole}`)}
      {renderRow(iconReassure, `view.payment_method.reassure.${myRole}`)}
      {renderRow(iconFraud, `view.payment_method.fraud.${myRole}`)}
      {renderRow(iconSecure, `view.payment_method.paypal_secure.${myRole}.${transactionMethod}`)}
      {renderRow(iconFee, `view.payment_method.paypal_fee.${myRole}`)}
      {renderRow(
        iconCard,
        `view.payment_method.paypal_payment_method.${myRole}`,
        <View style={styles.cards}>
          {CARDS.map((card, place) => (
            <Icon key={place} source={card} />
          ))}
        </View>,
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  words: { flex: 1, gap: space.xs },
  link: { color: color.brandText, textDecorationLine: 'underline' },
  cards: { flexDirection: 'row', gap: space.xs },
})
