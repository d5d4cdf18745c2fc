import type { TransactionMethod } from '../../../contract/deals/deals'
import type { DerivedTopicState } from '../../../contract/deals/topicStates'
import type { TypedId } from '../../../contract/values'
import type { MessageKey } from '../../i18n/translate'

/** What somebody decided in the offer sheet. */
export type CounterOfferAction = {
  etAttributeBuyerCounterOfferVia?: string
  /**
   * For an offer that had led to PayPal's page when the app ended: the state of the deal at that time. The offer goes
   * out only if the state is still the same.
   */
  resumesAt?: DerivedTopicState
  /** What stood on the screen. A login on the way to PayPal, or the end of the app, gives it time to change. */
  answers?: string
} & (
  | { type: 'offer' | 'update-offer' | 'update-paypal-offer'; offer: number }
  | { type: 'paypal-offer'; offer: number; transactionMethod: TransactionMethod }
  | { type: 'cancel-offer' | 'reject-offer' | 'reject-paypal-offer' }
)

/** Begun on another screen, and carried out by the chat once it is open. */
export interface InitialActions {
  initialMessageAction?: { mfKey?: MessageKey; shouldSendHiFirst?: boolean; etAttributeMessageType?: string }
  initialCounterOfferAction?: CounterOfferAction
  initialRemoveProductAction?: { type: 'remove-as-sold'; soldPrice: number }
}

declare module '../../navigation/routes' {
  interface RouteParams {
    ITEM_CHAT_PAGE: InitialActions & {
      productTypedId: TypedId<'product'>
      topicTypedId?: TypedId<'topic'>
      /** The inbox row that was tapped. */
      chatFeedTypedId?: TypedId<'chat_feed'>
      /** Reported with every message that is sent. */
      eventAttrSendMessagefrom?: string
      fromProductDetailPage?: boolean
      /** The back end has said that there is no chat yet, so the page need not look for one first. */
      isNewChat?: boolean
      initialPushToMemberList?: boolean
    }
  }
}
