import { passing, renaming } from './functionWrappers'

// Offers
export const buyerProposeOffer = passing('tolvane:buyerProposeOffer_v2')
export const sellerProposeOffer = passing('tolvane:sellerProposeOffer_v2')
export const buyerAcceptOffer = passing('tolvane:buyerAcceptOffer_v2')
export const sellerAcceptOffer = passing('tolvane:sellerAcceptOffer_v2')
export const buyerRejectOffer = passing('tolvane:buyerRejectOffer_v2')
export const sellerRejectOffer = passing('tolvane:sellerRejectOffer_v2')
export const buyerCancelOffer = passing('tolvane:buyerCancelOffer_v2')
export const sellerCancelOffer = passing('tolvane:sellerCancelOffer_v2')
export const buyerQuickBuy = passing('tolvane:buyerQuickBuy_v2')
export const sellerQuickBuy = passing('tolvane:sellerQuickBuy_v2')
export const buyerRejectAndOffer = passing('tolvane:buyer_reject_and_offer')
export const sellerRejectAndOffer = passing('tolvane:sellerRejectAndOffer_v2')
export const sellerOfferAndBuyerAccept = passing('tolvane:sellerOfferAndBuyerAccept_v2')
export const sellerMakeBuyerAccept = passing('tolvane:sellerMakeBuyerAccept_v2')
export const sellerRejectAndQuickBuy = passing('tolvane:sellerRejectAndQuickBuy_v2')
export const sellerRejectAndOfferAndBuyerAccept = passing('tolvane:sellerRejectAndOfferAndBuyerAccept_v2')

// PayPal
export const sellerProposePaypalOffer = renaming('tolvane:seller_propose_paypal_offer')
export const sellerRequestPaypal = renaming('tolvane:seller_request_paypal')
export const buyerProposePaypalOffer = passing('tolvane:buyer_propose_paypal_offer')
export const sellerRejectPaypalOffer = passing('tolvane:seller_reject_paypal_offer')
export const buyerDisagreePaypal = passing('tolvane:buyer_disagree_paypal')
export const buyerPayWithPaypal = passing('tolvane:buyer_pay_with_paypal')

// Hand-over
export const buyerConfirmItemExchanged = passing('tolvane:buyerConfirmItemExchanged_v3')
export const sellerConfirmItemExchanged = passing('tolvane:sellerConfirmItemExchanged_v3')
export const buyerCancelItemExchanged = passing('tolvane:buyerCancelItemExchanged_v3')
export const sellerCancelItemExchanged = passing('tolvane:sellerCancelItemExchanged_v3')
export const buyerExchangedInPerson = passing('tolvane:buyer_exchanged_in_person')
export const sellerExchangedInPerson = passing('tolvane:seller_exchanged_in_person')

// Shipping
export const sellerShipped = passing('tolvane:seller_shipped')
export const buyerReceived = passing('tolvane:buyer_received')

// Pick-up
export const requestPickUp = passing('tolvane:request_pick_up')
export const acceptPickUp = passing('tolvane:accept_pick_up')
export const rejectPickUp = passing('tolvane:reject_pick_up')
export const cancelPickUp = passing('tolvane:cancel_pick_up')

// Cancelling
export const cancelDeal = passing('tolvane:cancel_deal')
export const requestCancelDeal = passing('tolvane:request_cancel_deal')
export const acceptCancelDeal = passing('tolvane:accept_cancel_deal')
export const rejectCancelDeal = passing('tolvane:reject_cancel_deal')

// Ratings
export const buyerRate = passing('tolvane:buyerRate_v3')
export const sellerRate = passing('tolvane:sellerRate_v3')
export const buyerExchangedRate = passing('tolvane:buyer_exchanged_rate')
export const sellerExchangedRate = passing('tolvane:seller_exchanged_rate')
export const sellerShippedRate = passing('tolvane:seller_shipped_rate')

// The listing itself
export const relistProduct = passing('tolvane:relistProduct_v2')
export const removeListedProduct = passing('tolvane:removeListedProduct_v2')
