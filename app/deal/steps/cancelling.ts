import * as server from '../../data/functions/dealFunctions'
import { BACK_ON_SALE, type Deal } from './deal'
import { delivery, payment, prices, report, userType } from './dealEvents'
import { plain, step } from './frame'

const NO_DEAL = { state: 'state_listing', sold: false } as const

const reportCancelling = (deal: Deal, what: 'REQUESTED' | 'ACCEPTED') =>
  report(deal, `EVENT_${deal.mySide === 'owner' ? 'SELLER' : 'BUYER'}_${what}_CANCEL_OFFER`, {
    ...prices({ offeredPrice: deal.price }),
    ...delivery(deal),
    ...payment(false),
    ...userType(deal),
  })

export const performCancelDeal = step((deal) => ({
  ...plain(deal, server.cancelDeal, deal.say(deal.mySide, 'system:cancel_deal')),
  topic: NO_DEAL,
  product: BACK_ON_SALE,
}))

export const performRequestCancelDeal = step((deal) => ({
  ...plain(deal, server.requestCancelDeal, deal.say(deal.mySide, 'system:request_cancel_deal')),
  topic: { state: deal.mySide === 'owner' ? 'seller_requested_cancel_deal' : 'buyer_requested_cancel_deal' },
  onSuccess: [reportCancelling(deal, 'REQUESTED')],
}))

export const performAcceptCancelDeal = step((deal) => ({
  ...plain(deal, server.acceptCancelDeal, deal.say(deal.mySide, 'system:accept_cancel_deal')),
  topic: NO_DEAL,
  product: BACK_ON_SALE,
  onSuccess: [reportCancelling(deal, 'ACCEPTED')],
}))

export const performRejectCancelDeal = step((deal) => ({
  ...plain(deal, server.rejectCancelDeal, deal.say(deal.mySide, 'system:reject_cancel_deal')),
  topic: { state: deal.topic.prev_state ?? deal.topic.state },
}))
