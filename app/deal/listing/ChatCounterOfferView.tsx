import { Component, createRef } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import type { TransactionMethod } from '../../../contract/deals/deals'
import type { RecordOf } from '../../../contract/records'
import { Keyboard } from '../../../device/screen/keyboard'
import { decimalsOfCurrency } from '../../i18n/currencies'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import iconInPerson from '../../img/generated/ic_deal_in_person.png'
import iconOffer from '../../img/generated/ic_deal_offer.png'
import iconShipping from '../../img/generated/ic_deal_shipping.png'
import { firstNameOf } from '../../people/names'
import { Button } from '../../ui/buttons/Button'
import { DialogButtonRow, DialogCard } from '../../ui/dialogs/DialogCard'
import { KeptText } from '../../ui/forms/KeptText'
import { PriceTextInput } from '../../ui/forms/PriceTextInput'
import { readTypedPrice, type TypedPrice } from '../../ui/forms/typedNumbers'
import { color, ROOMY_WIDTH, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { ChoiceCard } from './ChoiceCard'

type ButtonType = 'initial_offer' | `${'reject' | 'update'}_${'' | 'paypal_'}offer`

const BUTTON_TYPES: Record<string, Record<'owner' | 'buyer', ButtonType> | undefined> = {
  state_listing: { owner: 'initial_offer', buyer: 'initial_offer' },
  state_counter_offering: { owner: 'reject_offer', buyer: 'update_offer' },
  state_seller_counter_offering: { owner: 'update_offer', buyer: 'reject_offer' },
  buyer_offering_paypal: { owner: 'reject_paypal_offer', buyer: 'update_paypal_offer' },
  seller_offering_paypal: { owner: 'update_paypal_offer', buyer: 'reject_paypal_offer' },
}

/** The states of a deal in which an offer can be made. */
export const SUPPORTED_TOPIC_STATES = Object.keys(BUTTON_TYPES)

/** The price stands in large type from this width on. The phone's text size leaves it alone, so that it always fits. */
const ROOM_FOR_LARGE_PRICE = 360

const METHODS = [
  ['face_to_face', iconInPerson],
  ['shipping', iconShipping],
] as const

interface Props {
  isMyProduct: boolean
  topicState: string
  productPrice: number
  formattedProductPriceStringWithoutCurrencySymbol: string
  formattedTopicCounterValueString: string
  productCurrencySymbol: string
  productCurrency: string
  productOwner: RecordOf<'tolvane_user'> | null
  productBuyer: RecordOf<'tolvane_user'> | null
  deviceWidth: number
  /** Nothing is to be chosen: the item is handed over and paid in person. */
  cashOnly?: boolean
  /** How an offer by PayPal that stands is handed over. The next one keeps to that. */
  payPalMethod?: TransactionMethod | null
  buttonsDisabled?: boolean
  keptAs: string
  onPressDismiss(): void
  onPressOffer(amount: number, transactionMethod: TransactionMethod): void
  onPressUpdateOffer(amount: number): void
  onPressUpdatePaypalOffer(amount: number): void
  onPressCancelCounterOffer(): void
  onPressRejectOffer(): void
  onPressRejectPaypalOffer(): void
  onPressRejectAndOffer(amount: number): void
  onPressRejectAndPaypalOffer(amount: number): void
}

interface State {
  typed?: TypedPrice
  transactionMethod?: TransactionMethod
  isMethodMissed?: boolean
}

/** The sheet in which either side makes, changes or answers an offer. */
export class ChatCounterOfferView extends Component<Props, State> {
  override state: State = {}

  private input = createRef<TextInput>()
  private readonly firstMethod = createRef<View>()

  focusTextInput = () => this.input.current?.focus()

  private get buttonType() {
    return BUTTON_TYPES[this.props.topicState]?.[this.props.isMyProduct ? 'owner' : 'buyer']
  }

  /** An empty field offers what it shows in grey: the listing's price. */
  private get amount() {
    const { typed } = this.state
    return typed?.priceText ? typed.price : this.props.productPrice
  }

  private onChangePrice = (typed: TypedPrice) => this.setState({ typed })

  private onFirstOffer = () => {
    const transactionMethod = this.props.cashOnly ? 'face_to_face' : this.state.transactionMethod
    if (transactionMethod) return this.props.onPressOffer(this.amount, transactionMethod)
    this.setState({ isMethodMissed: true })
    // The choice may lie behind the keyboard.
    Keyboard.dismiss()
    this.firstMethod.current?.focus()
  }

  private renderInstruction() {
    const { isMyProduct, productOwner, productBuyer } = this.props
    const sellerInstruction = this.buttonType === 'update_offer' ? 2 : 1
    const text = translate(
      isMyProduct
        ? `page.product_details.label.counter_offer_seller_instruction_${sellerInstruction}`
        : 'page.product_details.label.counter_offer_buyer_instruction',
      { NAME: firstNameOf(isMyProduct ? productBuyer : productOwner) },
    )
    const [request, ...notes] = text.split('\n')
    return (
      <>
        <MFText role="heading" preformatted={request} style={styles.request} />
        <MFText preformatted={notes.join('\n')} style={styles.notes} />
      </>
    )
  }

  private renderPrice() {
    const { productCurrencySymbol, formattedProductPriceStringWithoutCurrencySymbol: listed } = this.props
    const text = this.state.typed?.priceText ?? ''
    const decimals = decimalsOfCurrency(this.props.productCurrency)
    const size = this.props.deviceWidth < ROOM_FOR_LARGE_PRICE ? typography.title : typography.display
    const width = Math.max((text || listed).length, 2) * size.fontSize * 0.62 + space.s
    return (
      <View style={styles.priceRow}>
        <MFText
          mfKey="page.product_details.label.how_about_price"
          mfArgs={{ CURRENCY: productCurrencySymbol }}
          allowFontScaling={false}
          style={size}
        />
        <PriceTextInput
          ref={this.input}
          aria-label={translate('interface.your_offer')}
          placeholder={listed}
          placeholderTextColor={color.iconMuted}
          maxLength={12}
          decimals={decimals}
          value={text}
          allowFontScaling={false}
          style={[size, styles.price, { width }]}
          onChangePrice={this.onChangePrice}
        />
        <KeptText
          keptAs={this.props.keptAs}
          text={text}
          onFound={(kept) => this.onChangePrice(readTypedPrice(kept, decimals))}
        />
        <MFText mfKey="punctuation.question_mark" allowFontScaling={false} style={size} />
      </View>
    )
  }

  private renderMethods() {
    const { transactionMethod, isMethodMissed } = this.state
    return (
      <View role="radiogroup" aria-invalid={isMethodMissed} style={styles.methods}>
        {METHODS.map(([method, icon], place) => (
          <ChoiceCard
            key={method}
            ref={place === 0 ? this.firstMethod : undefined}
            icon={icon}
            mfKey={`page.product_details.label.transaction_method.option.${method}`}
            isChosen={method === transactionMethod}
            isMissed={isMethodMissed}
            onPress={() => this.setState({ transactionMethod: method, isMethodMissed: false })}
          />
        ))}
      </View>
    )
  }

  private renderOfferButton(mfKey: MessageKey, onPress: () => void) {
    return (
      <Button
        mfKey={mfKey}
        inlineIconSource={iconOffer}
        inlineIconPosition="left"
        inlineIconStyle={styles.offerIcon}
        disabled={this.props.buttonsDisabled}
        style={styles.button}
        onPress={onPress}
      />
    )
  }

  private renderButtons() {
    const { props, buttonType } = this
    if (!buttonType) return null
    if (buttonType === 'initial_offer') return this.renderOfferButton('verb.offer', this.onFirstOffer)

    const isMine = buttonType.startsWith('update')
    const [onRefuse, onOffer] = (
      {
        update_offer: [props.onPressCancelCounterOffer, props.onPressUpdateOffer],
        update_paypal_offer: [props.onPressCancelCounterOffer, props.onPressUpdatePaypalOffer],
        reject_offer: [props.onPressRejectOffer, props.onPressRejectAndOffer],
        reject_paypal_offer: [props.onPressRejectPaypalOffer, props.onPressRejectAndPaypalOffer],
      } as const
    )[buttonType]
    const saysUpdate = isMine && props.deviceWidth >= ROOMY_WIDTH
    return (
      <DialogButtonRow>
        <Button
          kind="secondary"
          mfKey={`page.product_details.label.${isMine ? 'cancel_offer' : 'reject_some_price'}`}
          mfArgs={{ PRICE: props.formattedTopicCounterValueString }}
          disabled={props.buttonsDisabled}
          style={styles.button}
          onPress={onRefuse}
        />
        {this.renderOfferButton(saysUpdate ? 'page.product_details.label.update_offer' : 'verb.offer', () =>
          onOffer(this.amount),
        )}
      </DialogButtonRow>
    )
  }

  override render() {
    return (
      <DialogCard kind="sheet" footer={this.renderButtons()} onClose={this.props.onPressDismiss}>
        {this.renderInstruction()}
        {/* Beside a keyboard a small phone shows little more than the price and what stands right above it. */}
        {this.buttonType?.includes('paypal') && (
          <MFText
            mfKey={`interface.offer.${this.props.payPalMethod ?? 'face_to_face'}`}
            style={styles.payPalMethod}
          />
        )}
        {this.renderPrice()}
        {this.buttonType === 'initial_offer' && !this.props.cashOnly && this.renderMethods()}
      </DialogCard>
    )
  }
}

const styles = StyleSheet.create({
  request: {
    ...typography.body,
    color: color.heading,
    fontWeight: 'bold',
    textAlign: 'center',
    marginTop: -space.s,
    marginHorizontal: TOUCH_TARGET - space.s,
  },
  notes: { ...typography.small, color: color.textMuted, textAlign: 'center', marginTop: -space.xs },
  priceRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', marginVertical: space.s },
  price: {
    flexShrink: 1,
    minHeight: TOUCH_TARGET,
    marginHorizontal: space.xs,
    padding: 0,
    color: color.brandText,
    textAlign: 'center',
    borderBottomWidth: 2,
    borderBottomColor: color.brand,
    outlineWidth: 0,
    outlineStyle: 'solid',
  },
  payPalMethod: {
    ...typography.small,
    color: color.heading,
    fontWeight: 'bold',
    textAlign: 'center',
    marginHorizontal: TOUCH_TARGET - space.s,
  },
  methods: { flexDirection: 'row', gap: space.s },
  button: { paddingHorizontal: space.s },
  offerIcon: { marginRight: space.s },
})
