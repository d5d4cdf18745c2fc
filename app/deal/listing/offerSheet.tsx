import { Component, createRef, type Ref } from 'react'
import type { TransactionMethod } from '../../../contract/deals/deals'
import { sameIds } from '../../../contract/values'
import { InAppBrowser } from '../../../device/outside/inAppBrowser'
import { Keyboard } from '../../../device/screen/keyboard'
import { getMessageItems } from '../../data/records/messageSync'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { formatNumber } from '../../i18n/numbers'
import { type ConnectedProps, connectTo } from '../../store/connect'
import type { RootState } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'
import { textKey } from '../../store/storage/keptTexts'
import { showSheet } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { PaymentMethodView } from '../payPal/PaymentMethodView'
import { ChatCounterOfferView } from './ChatCounterOfferView'
import type { CounterOfferAction } from './itemChatRoute'
import { formatListingPrice, validCounterOffer } from './listingDialogs'
import { type ChatAddress, type ProductAndChat, selectProductAndChat, whatIsAnswered } from './productAndChat'

interface Request extends ChatAddress {
  /** Called once, as the sheet starts to leave, with an amount that has been checked. */
  onAction(action: CounterOfferAction): void
}

/** Nobody is asked to pay by PayPal who has not written yet, which the back end would refuse. */
const canPayByPayPal = (state: RootState, chat: ProductAndChat) =>
  chat.payPalOffered &&
  (chat.myRole !== 'seller' ||
    getMessageItems(state, chat.topicTypedId).some(({ id }) =>
      sameIds(getEntity(state, 'message', id)?.sender?.id, chat.productBuyerTypedId),
    ))

const connector = connectTo(
  (state, { request }: { request: Request; viewRef: Ref<ChatCounterOfferView> }) => {
    const chat = selectProductAndChat(state, request)
    return {
      ...chat,
      payPalOffered: canPayByPayPal(state, chat),
      deviceWidth: state.device.width,
      paypalCommission: state.options.paypalCommission ?? '',
    }
  },
  { actions: { validCounterOffer } },
)

type Props = ConnectedProps<typeof connector> & { request: Request; viewRef: Ref<ChatCounterOfferView> }

interface State {
  /** A first offer, kept while the person chooses how to pay. */
  firstOffer?: { offer: number; transactionMethod: TransactionMethod }
}

class OfferSteps extends Component<Props, State> {
  override state: State = {}

  private isDecided = false

  override componentDidUpdate(before: Props) {
    // The other side has changed the deal or the listing meanwhile. The sheet closes, since its buttons would now mean
    // something else.
    const hasMoved = whatIsAnswered(before) !== whatIsAnswered(this.props)
    if (hasMoved && !this.isDecided) void TolvaneDialog.dismiss()
  }

  private decide(action: CounterOfferAction) {
    if (this.isDecided) return
    this.isDecided = true
    void TolvaneDialog.dismiss()
    this.props.request.onAction({ ...action, answers: whatIsAnswered(this.props) })
  }

  private isValid = (offer: number) => this.props.actions.validCounterOffer(offer, this.props.product)

  private onPressOffer = (offer: number, transactionMethod: TransactionMethod) => {
    if (!this.isValid(offer)) return
    if (!this.props.payPalOffered) return this.decide({ type: 'offer', offer })
    Keyboard.dismiss()
    this.setState({ firstOffer: { offer, transactionMethod } })
  }

  private onNewPrice = (type: 'update-offer' | 'update-paypal-offer') => (offer: number) => {
    if (this.isValid(offer)) this.decide({ type, offer })
  }

  private renderPaymentMethods(firstOffer: NonNullable<State['firstOffer']>) {
    return (
      <PaymentMethodView
        isMyProduct={this.props.myRole === 'seller'}
        paypalOnly={firstOffer.transactionMethod === 'shipping'}
        paypalCommission={this.props.paypalCommission}
        onPressPaymentMethodCash={() => this.decide({ type: 'offer', offer: firstOffer.offer })}
        onPressPaymentMethodPaypal={() => this.decide({ type: 'paypal-offer', ...firstOffer })}
        onPressPaymentMethodClose={() => this.setState({ firstOffer: undefined })}
        onPressLink={(url) => InAppBrowser.show({ url })}
      />
    )
  }

  override render() {
    const { props } = this
    const { product, topic } = props
    if (!product) return null
    if (this.state.firstOffer) return this.renderPaymentMethods(this.state.firstOffer)
    return (
      <ChatCounterOfferView
        ref={props.viewRef}
        isMyProduct={props.myRole === 'seller'}
        topicState={props.derivedTopicState}
        productPrice={product.price ?? 0}
        formattedProductPriceStringWithoutCurrencySymbol={formatNumber({
          number: product.price,
          withComma: true,
        })}
        formattedTopicCounterValueString={formatListingPrice(product, topic?.counterValue)}
        productCurrencySymbol={getCurrencySymbolByCurrencyCode(product.currency)}
        productCurrency={product.currency}
        productOwner={props.productOwner}
        productBuyer={props.productBuyer}
        deviceWidth={props.deviceWidth}
        cashOnly={!props.payPalOffered}
        payPalMethod={topic?.transaction_method}
        keptAs={textKey('offer', props.productTypedId, props.productBuyerTypedId)}
        buttonsDisabled={props.productIsOptimisitic || props.topicIsOptimistic}
        onPressDismiss={TolvaneDialog.dismiss}
        onPressOffer={this.onPressOffer}
        onPressUpdateOffer={this.onNewPrice('update-offer')}
        onPressRejectAndOffer={this.onNewPrice('update-offer')}
        onPressUpdatePaypalOffer={this.onNewPrice('update-paypal-offer')}
        onPressRejectAndPaypalOffer={this.onNewPrice('update-paypal-offer')}
        onPressCancelCounterOffer={() => this.decide({ type: 'cancel-offer' })}
        onPressRejectOffer={() => this.decide({ type: 'reject-offer' })}
        onPressRejectPaypalOffer={() => this.decide({ type: 'reject-paypal-offer' })}
      />
    )
  }
}

const OfferSheet = connector(OfferSteps)

/** Asks for a price and, with a first offer, for how to hand over and pay. The opener carries the answer out. */
export function showOfferSheet(request: Request): void {
  const view = createRef<ChatCounterOfferView>()
  showSheet({
    mfKeyLabel: 'page.product_details.label.make_offer',
    onShowAnimationDidEnd: () => view.current?.focusTextInput(),
    onDismissAnimationStart: Keyboard.dismiss,
    renderDialog: () => <OfferSheet request={request} viewRef={view} />,
  })
}
