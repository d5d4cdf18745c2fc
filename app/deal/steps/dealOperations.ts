export {
  performAcceptCancelDeal,
  performCancelDeal,
  performRejectCancelDeal,
  performRequestCancelDeal,
} from './cancelling'
export {
  performBuyerExchangedInPerson,
  performBuyerReceived,
  performCancelExchange,
  performExchanged,
  performSellerExchangedInPerson,
  performSellerShipped,
} from './handOver'
export { performRemoveProductAsSold, performSellerQuickBuy } from './markingSold'
export {
  performBuyerAcceptOffer,
  performBuyerCancelOffer,
  performBuyerProposeOffer,
  performBuyerQuickBuy,
  performBuyerRejectAndOffer,
  performBuyerRejectOffer,
  performSellerAcceptOffer,
  performSellerCancelOffer,
  performSellerProposeOffer,
  performSellerRejectAndOffer,
  performSellerRejectOffer,
  performSellerRejectPaypalOffer,
} from './offers'
export {
  performBuyerCreatePaypalOrder,
  performBuyerDisagreePaypal,
  performBuyerPayWithPaypal,
  performBuyerProposePaypalOffer,
  performBuyerRefundAndCreatePaypalOrder,
  performBuyerRetrievePaypalOrderUrl,
  performSellerProposePaypalOffer,
  performSellerRequestPaypal,
} from './payPalSteps'
export { performAcceptPickUp, performCancelPickUp, performRejectPickUp, performRequestPickUp } from './pickUp'
export {
  performBuyerExchangedRate,
  performRate,
  performSellerExchangedRate,
  performSellerShippedRate,
} from './ratings'
export { performRelistProduct, performRemoveProduct } from './removing'
