import { Component } from 'react'
import { isByPaypal } from '../../../contract/deals/topicStates'
import { InAppBrowser } from '../../../device/outside/inAppBrowser'
import { AUTH_LEVEL, requireAuth } from '../../account/gates/authGate'
import type { CounterOfferAction } from '../../deal/listing/itemChatRoute'
import { formatListingPrice } from '../../deal/listing/listingDialogs'
import { showOfferSheet } from '../../deal/listing/offerSheet'
import { selectProductAndChat } from '../../deal/listing/productAndChat'
import { type ProductAndChatProps, passesBlocks } from '../../deal/listing/withProductAndChatLogic'
import { keepingVisit } from '../../deal/payPal/keptVisit'
import { type OfferSeen, offerSeenIn } from '../../deal/steps/offers'
import { firstNameOf } from '../../people/names'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { type AlertButton, type AlertText, alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { textKey } from '../../store/storage/keptTexts'
import { DealBar } from './DealBar'
import { type DealPress, dealBarOf, paymentNumberOf } from './dealBarTable'
import {
  type ChatStep,
  cancelStep,
  DEAL_STEPS,
  linkStep,
  offerStep,
  rateStep,
  refusalOf,
  wayToCancel,
} from './dealSteps'
import { RatingPanel } from './RatingPanel'

interface Props {
  chat: ProductAndChatProps
  isPurchaseFlowSupported: boolean
  /** The chat is what the person sees, and no other one that a notification has opened. */
  isInFront: boolean
  /** A message or an offer that the page was opened with has yet to go out, and comes first. */
  isBeginning: boolean
  /** Settles when the page knows the chat of whoever is signed in now, and its greeting has gone out. */
  whenSettled(): Promise<unknown>
  /** A step that leads through PayPal's pages has begun or ended. */
  onVisit(isVisiting: boolean): void
}

const VISITING_PRESSES: readonly DealPress[] = ['acceptPayPal', 'requestPayPal', 'linkPayPal', 'checkOut']

const WAYS_OUT: readonly DealPress[] = [
  'disagreePayPal',
  'askCancelPickUp',
  'rejectPickUp',
  'acceptCancelDeal',
]

/** The deal bar at work: takes each press through blocks, gate and sheets to its step, one step at a time. */
export class DealDesk extends Component<Props, { isTaking: boolean }> {
  override state = { isTaking: false }
  /** The step that the page waits for. */
  private current?: ChatStep
  private isClosed = false

  override componentWillUnmount() {
    this.isClosed = true
  }

  /** The chat as the store has it, which is ahead of the properties right after a fetch. */
  private get chatNow() {
    return selectProductAndChat(store.getState(), this.props.chat)
  }

  /**
   * Whether a press may go on in spite of a block. Blocked people cannot bargain, but can always leave a deal, and can
   * finish one that is agreed.
   */
  private passes(leadsOut: boolean, wayOut?: AlertButton) {
    const { chat } = this.props
    return leadsOut || chat.topic?.sold || passesBlocks(chat, wayOut)
  }

  private async take(step: ChatStep, { isVisit = false, leadsOut = false } = {}) {
    if (this.current || !this.passes(leadsOut)) return
    this.current = step
    this.setState({ isTaking: true })
    const stopWaiting = () => {
      if (this.current !== step) return
      this.current = undefined
      this.setState({ isTaking: false })
      if (isVisit) this.props.onVisit(false)
    }
    if (isVisit) this.props.onVisit(true)
    const glances = isVisit && InAppBrowser.addListener(InAppBrowser.EVENT_GLANCE, stopWaiting)
    try {
      await this.props.whenSettled()
      await store.dispatch(step(this.chatNow))
      return true
    } catch (failure) {
      this.props.chat.onProductAndChatActionError(failure)
    } finally {
      if (glances) glances.remove()
      stopWaiting()
    }
  }

  takeOfferAction = (decision: CounterOfferAction) => {
    const isVisit = 'offer' in decision && decision.type.includes('paypal')
    const take = () => this.take(offerStep(decision), { isVisit, leadsOut: !('offer' in decision) })
    if (!isVisit) return take()
    const begin = () => store.dispatch(requireAuth(this.gateOf('paypal-offer'), take))
    if (!decision.resumesAt) return begin()
    // The deal has moved on, perhaps by this very offer.
    if (decision.resumesAt !== this.chatNow.derivedTopicState) return
    // Who opens the app again may have paid in cash by now, or bought elsewhere.
    return store.dispatch(
      alertAction.two({
        mfKeyTitle: 'interface.offer_resume',
        mfArgsTitle: { PRICE: formatListingPrice(this.chatNow.product, decision.offer) },
        positive: { mfKey: 'adverb.yes', callback: begin },
        negative: { mfKey: 'adverb.no' },
      }),
    )
  }

  private gateOf = (press: string) => ({
    via: `chatpage:action-${press}`,
    context: { seller: this.props.chat.productOwner },
  })

  private buttonFor = (wanted: string) =>
    dealBarOf(this.chatNow).buttons.find(({ press }) => press === wanted)

  /** Asks before a step by which money moves for good. The deal may end while the question stands there. */
  private takeIfSure = (question: AlertText, step: ChatStep, leadsOut: boolean, isOpen: () => boolean) => {
    const nameDeal = () => {
      const { topic } = this.chatNow
      return `${topic?.counterValue} ${topic?.sold_at?.getTime()}`
    }
    const asked = nameDeal()
    return store.dispatch(
      alertAction.two({
        ...question,
        positive: {
          mfKey: 'adverb.yes',
          callback: () =>
            this.props.isInFront && isOpen() && nameDeal() === asked && this.take(step, { leadsOut }),
        },
        negative: { mfKey: 'adverb.no' },
      }),
    )
  }

  askToCancelDeal = (step = cancelStep, isOpen = () => wayToCancel(this.chatNow) !== null) => {
    // While another step is under way the answer would do nothing.
    if (this.current) return
    const { topic, myRole } = this.props.chat
    const returns = `interface.deal.money_returns${myRole === 'seller' ? '_from_seller' : ''}` as const
    const mfKeyContent = topic?.paypal_order_status ? returns : undefined
    return this.takeIfSure(
      { mfKeyTitle: 'page.chat.alert.cancel_deal.title', mfKeyContent, mfArgsContent: this.price },
      step,
      true,
      isOpen,
    )
  }

  /** Two deals with one person can look alike but for the price. */
  private get price() {
    const { product, topic, topicIsShipping } = this.props.chat
    return {
      PRICE: formatListingPrice(product, topic?.counterValue),
      IS_SHIPPING: String(topicIsShipping),
    }
  }

  /** The button by which a standing offer can still be ended when a block keeps the offer sheet closed. */
  private get refusal(): AlertButton | undefined {
    const { chat } = this.props
    const type = refusalOf(chat)
    return (
      type && {
        mfKey: `page.product_details.label.${type === 'cancel-offer' ? 'cancel_offer' : 'reject_some_price'}`,
        mfArgs: this.price,
        callback: () => this.takeOfferAction({ type }),
      }
    )
  }

  private act(press: DealPress, seen: OfferSeen | undefined) {
    const { chat } = this.props
    const isOpen = () => !!this.buttonFor(press)
    // A swindler has the item already, or asks to press this to "finish" the deal.
    if (press === 'acceptCancelDeal' && chat.topic?.paypal_order_status)
      return this.askToCancelDeal(DEAL_STEPS.acceptCancelDeal, isOpen)
    if (press === 'exchangedInPerson' && chat.myRole === 'buyer')
      return this.takeIfSure(
        {
          mfKeyTitle: 'interface.deal.release',
          mfArgsTitle: this.price,
          mfKeyContent: 'interface.deal.release_once',
          mfArgsContent: { ...this.price, NUMBER: paymentNumberOf(chat) },
        },
        DEAL_STEPS.exchangedInPerson,
        WAYS_OUT.includes(press),
        isOpen,
      )
    switch (press) {
      case 'offerSheet':
        return showOfferSheet({
          productTypedId: chat.productTypedId,
          topicTypedId: chat.topicTypedId,
          onAction: (decision) =>
            this.takeOfferAction({ ...decision, etAttributeBuyerCounterOfferVia: 'from chat page' }),
        })
      case 'rateHappy':
      case 'rateUnhappy':
        return RatingPanel.show({
          initialType: press === 'rateHappy' ? 'thumb' : 'comment',
          name: firstNameOf(chat.them),
          keptAs: textKey('rating', chat.productTypedId, chat.productBuyerTypedId),
          onDone: (type, text) => this.take(rateStep(type, text)),
        })
      case 'askCancelPickUp':
        return store.dispatch(
          actionSheetAction.show({
            mfKeyTitle: 'page.product_details.rejected_pick_up.action_sheet.title',
            items: [
              { mfKey: 'adverb.yes', callback: () => this.take(DEAL_STEPS.cancelPickUp, { leadsOut: true }) },
              { mfKey: 'adverb.no' },
            ],
          }),
        )
      case 'ownerProfile':
        return chat.gotoProductOwnerProfilePage()
      case 'askRelist':
        return chat.showRelistProductAlert()
      default: {
        const isVisit = VISITING_PRESSES.includes(press)
        const pressed = press === 'linkPayPal' ? linkStep : DEAL_STEPS[press]
        const step: ChatStep = (now) => {
          const { productTypedId, topicTypedId } = now
          const taking = pressed(now, seen)
          return isVisit ? keepingVisit({ productTypedId, topicTypedId }, taking) : taking
        }
        return this.take(step, { isVisit, leadsOut: WAYS_OUT.includes(press) })
      }
    }
  }

  private onPress = (press: DealPress) => {
    const { chat } = this.props
    if (this.current) return
    if (!this.passes(WAYS_OUT.includes(press), press === 'offerSheet' ? this.refusal : undefined)) return
    const seen = chat.topic
      ? offerSeenIn(chat.topic, chat.myRole === 'seller' ? 'owner' : 'buyer')
      : undefined
    const isRating = press === 'rateHappy' || press === 'rateUnhappy'
    // Whoever has paid must be within reach of a letter.
    const isPaying = press === 'checkOut' || press === 'acceptPayPal'
    const isNameEnough = !isRating && !isPaying && store.getState().app.isAnonymousUserChatSupported
    const gate = {
      ...this.gateOf(isRating ? 'rate' : press),
      minAuthLevel: isNameEnough ? AUTH_LEVEL.WITH_NAME : AUTH_LEVEL.LOGGEDIN,
    }
    store.dispatch(
      requireAuth(gate, async () => {
        await this.props.whenSettled()
        // A login may have come between, and with it another role or another state.
        if (this.buttonFor(press) && !this.isClosed) await this.act(press, seen)
      }),
    )
  }

  override render() {
    const { chat, isPurchaseFlowSupported, isBeginning } = this.props
    // What the device had kept of a payment may be long out of date.
    const isKept = (!chat.isFresh || chat.isOffline) && chat.topic !== null && isByPaypal(chat.topic)
    return (
      <DealBar
        chat={chat}
        isPurchaseFlowSupported={isPurchaseFlowSupported}
        isBusy={isBeginning || this.state.isTaking}
        isUnanswered={isKept || this.state.isTaking || chat.productIsOptimisitic || chat.topicIsOptimistic}
        onPress={this.onPress}
      />
    )
  }
}
