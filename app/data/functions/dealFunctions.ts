import { passing, QUIETLY, quietly, renaming } from './functionWrappers'

// The frame of the steps tells what has failed, once it is known.

// Offers
export const buyerProposeOffer = quietly('tolvane:buyerProposeOffer_v2')
export const sellerProposeOffer = quietly('tolvane:sellerProposeOffer_v2')
export const buyerAcceptOffer = quietly('tolvane:buyerAcceptOffer_v2')
export const sellerAcceptOffer = quietly('tolvane:sellerAcceptOffer_v2')
export const buyerRejectOffer = quietly('tolvane:buyerRejectOffer_v2')
export const sellerRejectOffer = quietly('tolvane:sellerRejectOffer_v2')
export const buyerCancelOffer = quietly('tolvane:buyerCancelOffer_v2')
export const sellerCancelOffer = quietly('tolvane:sellerCancelOffer_v2')
export const buyerQuickBuy = quietly('tolvane:buyerQuickBuy_v2')
export const sellerQuickBuy = quietly('tolvane:sellerQuickBuy_v2')
export const buyerRejectAndOffer = quietly('tolvane:buyer_reject_and_offer')
export const sellerRejectAndOffer = quietly('tolvane:sellerRejectAndOffer_v2')
export const sellerOfferAndBuyerAccept = quietly('tolvane:sellerOfferAndBuyerAccept_v2')
export const sellerMakeBuyerAccept = quietly('tolvane:sellerMakeBuyerAccept_v2')
export const sellerRejectAndQuickBuy = quietly('tolvane:sellerRejectAndQuickBuy_v2')
export const sellerRejectAndOfferAndBuyerAccept = quietly('tolvane:sellerRejectAndOfferAndBuyerAccept_v2')

// PayPal
export const sellerProposePaypalOffer = renaming('tolvane:seller_propose_paypal_offer', QUIETLY)
export const sellerRequestPaypal = renaming('tolvane:seller_request_paypal', QUIETLY)
export const buyerProposePaypalOffer = quietly('tolvane:buyer_propose_paypal_offer')
export const sellerRejectPaypalOffer = quietly('tolvane:seller_reject_paypal_offer')
export const buyerDisagreePaypal = quietly('tolvane:buyer_disagree_paypal')
export const buyerPayWithPaypal = quietly('tolvane:buyer_pay_with_paypal')

// Hand-over
export const buyerConfirmItemExchanged = quietly('tolvane:buyerConfirmItemExchanged_v3')
export const sellerConfirmItemExchanged = quietly('tolvane:sellerConfirmItemExchanged_v3')
export const buyerCancelItemExchanged = quietly('tolvane:buyerCancelItemExchanged_v3')
export const sellerCancelItemExchanged = quietly('tolvane:sellerCancelItemExchanged_v3')
export const buyerExchangedInPerson = quietly('tolvane:buyer_exchanged_in_person')
export const sellerExchangedInPerson = quietly('tolvane:seller_exchanged_in_person')

// Shipping
export const sellerShipped = quietly('tolvane:seller_shipped')
export const buyerReceived = quietly('tolvane:buyer_received')

// Pick-up
export const requestPickUp = quietly('tolvane:request_pick_up')
export const acceptPickUp = quietly('tolvane:accept_pick_up')
export const rejectPickUp = quietly('tolvane:reject_pick_up')
export const cancelPickUp = quietly('tolvane:cancel_pick_up')

// Cancelling
export const cancelDeal = quietly('tolvane:cancel_deal')
export const requestCancelDeal = quietly('tolvane:request_cancel_deal')
export const acceptCancelDeal = quietly('tolvane:accept_cancel_deal')
export const rejectCancelDeal = quietly('tolvane:reject_cancel_deal')

// Ratings
export const buyerRate = quietly('tolvane:buyerRate_v3')
export const sellerRate = quietly('tolvane:sellerRate_v3')
export const buyerExchangedRate = quietly('tolvane:buyer_exchanged_rate')
export const sellerExchangedRate = quietly('tolvane:seller_exchanged_rate')
export const sellerShippedRate = quietly('tolvane:seller_shipped_rate')

// The listing itself
export const relistProduct = quietly('tolvane:relistProduct_v2')
export const removeListedProduct = passing('tolvane:removeListedProduct_v2')
