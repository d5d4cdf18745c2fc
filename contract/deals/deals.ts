import type { RecordOf } from '../records'
import type { Press, SenderGeo } from '../wire/arguments'
import type { Rating, Topic } from './chatRecords'

export type TransactionMethod = NonNullable<Topic['transaction_method']>

export const REMOVAL_REASONS = ['keep', 'sold_somewhere_else', 'other_reason'] as const
export type RemovalReason = (typeof REMOVAL_REASONS)[number]

/** The records that a step changed; the app applies what is there. */
export type DealReply = {
  priv_user?: RecordOf<'priv_user'>
  products?: RecordOf<'product'>[]
  topics?: RecordOf<'topic'>[]
}

/** The app makes the ids of a step's messages, so a step that arrives twice is taken once. */
type Step<Request, More = unknown> = (request: Request & SenderGeo & Press) => DealReply & More

type InTopic = { topic_id: string }
type Offer = { counter_value: number; offer_system_message_id: string }
type Reject = { reject_system_message_id: string }
type Accept = { accept_system_message_id: string }
/** How many offers the person had seen. An answer is refused when another stands by now. */
type SeenCount = { offer_count?: number }
type SeenOffer = SeenCount & { counter_value?: number }
type Cancel = { cancel_system_message_id: string }
type Deal = { deal_system_message_id: string }
type OfferAndAccept = Accept & { sold_price: number; offer_system_message_id: string }
type PayPalTerms = { transaction_method: TransactionMethod; benefits_message_typeless_id: string }
type ListingAndMe = { product: RecordOf<'product'>; priv_user: RecordOf<'priv_user'> }

type Exchange<Type, Reply> = Step<
  InTopic & { exchanged_system_message_id: string; message_type: Type },
  Reply
>
/** The back end decides which of the two types it is: both sides may press at once. */
type ConfirmExchange = Exchange<'system:confirm_exchange' | 'system:exchanged', ListingAndMe>
type CancelExchange = Exchange<'system:cancel_exchange', { priv_user: RecordOf<'priv_user'> }>

type Rate = Step<
  InTopic & {
    rating_id: string
    rating_rating_type: Rating['ratingType']
    rating_content: string
    rated_system_message_id: string
    thanks_system_message_id: string
  },
  { topic?: RecordOf<'topic'> }
>

/** A rating given before the other side has confirmed the hand-over of a PayPal deal. */
type RateEarly = Step<{
  topic_typeless_id: string
  rating_type: Rating['ratingType']
  rating_content: string
  thanks_message_typeless_id: string
}>

/** The steps that need nothing but the chat and the id of their one message. */
export type PlainDealStepName =
  | 'tolvane:buyer_disagree_paypal'
  | 'tolvane:buyer_pay_with_paypal'
  | 'tolvane:request_pick_up'
  | 'tolvane:cancel_pick_up'
  | 'tolvane:reject_pick_up'
  | 'tolvane:accept_pick_up'
  | 'tolvane:cancel_deal'
  | 'tolvane:request_cancel_deal'
  | 'tolvane:accept_cancel_deal'
  | 'tolvane:reject_cancel_deal'
  | 'tolvane:seller_exchanged_in_person'
  | 'tolvane:buyer_exchanged_in_person'
  | 'tolvane:seller_shipped'
  | 'tolvane:buyer_received'

export interface DealFunctions
  extends Record<PlainDealStepName, Step<{ topic_typeless_id: string; message_typeless_id: string }>> {
  'tolvane:buyerProposeOffer_v2': Step<Offer & { product_id: string }, { topic_id: string }>
  'tolvane:sellerProposeOffer_v2': Step<InTopic & Offer>
  'tolvane:buyer_reject_and_offer': Step<
    SeenCount & {
      topic_typeless_id: string
      counter_value: number
      reject_system_message_typeless_id: string
      offer_system_message_typeless_id: string
    }
  >
  'tolvane:sellerRejectAndOffer_v2': Step<InTopic & Reject & Offer & SeenCount>
  'tolvane:buyerRejectOffer_v2': Step<InTopic & Reject>
  'tolvane:sellerRejectOffer_v2': Step<InTopic & Reject>
  'tolvane:seller_reject_paypal_offer': Step<InTopic & Reject>
  'tolvane:buyerCancelOffer_v2': Step<InTopic & Cancel>
  'tolvane:sellerCancelOffer_v2': Step<InTopic & Cancel>
  'tolvane:buyerAcceptOffer_v2': Step<InTopic & Accept & SeenOffer>
  'tolvane:sellerAcceptOffer_v2': Step<InTopic & Accept & SeenOffer>
  'tolvane:buyerQuickBuy_v2': Step<Deal & { product_id: string }>

  /** The two times are ISO texts. */
  'tolvane:buyer_propose_paypal_offer': Step<
    Offer & PayPalTerms & { product_id: string; message_created_at: string; benefits_created_at: string },
    { topic_id: string; priv_user: RecordOf<'priv_user'> }
  >
  'tolvane:seller_propose_paypal_offer': Step<
    PayPalTerms & {
      topic_typeless_id: string
      product_typeless_id: string
      counter_value: number
      message_typeless_id: string
    }
  >
  'tolvane:seller_request_paypal': Step<
    SeenOffer & {
      topic_typeless_id: string
      request_message_typeless_id: string
      benefits_message_typeless_id: string
    }
  >

  'tolvane:buyerConfirmItemExchanged_v3': ConfirmExchange
  'tolvane:sellerConfirmItemExchanged_v3': ConfirmExchange
  'tolvane:buyerCancelItemExchanged_v3': CancelExchange
  'tolvane:sellerCancelItemExchanged_v3': CancelExchange

  'tolvane:buyerRate_v3': Rate
  'tolvane:sellerRate_v3': Rate
  'tolvane:buyer_exchanged_rate': RateEarly
  'tolvane:seller_exchanged_rate': RateEarly
  'tolvane:seller_shipped_rate': RateEarly

  // The owner marks the listing as sold to this chat's buyer, whatever its stock.
  'tolvane:sellerQuickBuy_v2': Step<InTopic & Deal>
  'tolvane:sellerOfferAndBuyerAccept_v2': Step<InTopic & OfferAndAccept>
  'tolvane:sellerMakeBuyerAccept_v2': Step<InTopic & Accept>
  'tolvane:sellerRejectAndQuickBuy_v2': Step<InTopic & Reject & Deal>
  'tolvane:sellerRejectAndOfferAndBuyerAccept_v2': Step<InTopic & Reject & OfferAndAccept>

  /** Deals that are agreed run on. */
  'tolvane:removeListedProduct_v2': Step<
    { product_typeless_id: string; reason: RemovalReason; remark: { remark?: string } },
    ListingAndMe
  >
  /** Names the chats that changed; their new states arrive as updates of the inbox rows. */
  'tolvane:relistProduct_v2': Step<
    { product_id: string; ctx_topic_id: string | null; ctx_relist_system_message_id: string },
    { topic_ids: string[] }
  >
}
