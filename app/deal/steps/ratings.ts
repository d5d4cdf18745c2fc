import type { Rating } from '../../../contract/deals/chatRecords'
import type { TopicState } from '../../../contract/deals/topicStates'
import { type MaybeTypedId, reference } from '../../../contract/values'
import { RatingFetcher } from '../../data/cache/listingFetchers'
import * as server from '../../data/functions/dealFunctions'
import { isHandedOver, otherSide, type Side } from './deal'
import { call, forgetWritten, step } from './frame'

type Verdict = Pick<Rating, 'ratingType'>

/** A rating shows and counts only once both sides have confirmed the hand-over. */
export const performRate = step<Verdict & { content?: string; senderTypedId?: MaybeTypedId<'tolvane_user'> }>(
  (deal, { ratingType, content = '' }) => {
    const { mySide, topic } = deal
    const other = otherSide(mySide)
    const rating = new RatingFetcher().createNewRating({
      recipientTypedId: topic[`product_${other}`].id,
      senderTypedId: topic[`product_${mySide}`].id,
      productTypedId: deal.product.id,
      ratingType,
      content,
    })
    const rated = deal.say(mySide, 'system:rated', ratingType, {
      rating: reference('rating', rating.id),
      rating_id: rating._id,
    })
    const thanks = deal.say(mySide, 'system:thanks_using_tolvane', ratingType)
    return {
      messages: [thanks],
      ...(isHandedOver(deal) && {
        messages: [rated, thanks],
        records: [rating],
        counts: ratingType === 'thumb' ? { [other]: { thumbsUpCount: 1 } } : undefined,
      }),
      topic: { [`${mySide}_rated`]: true, state: topic[`${other}_rated`] ? 'state_ended' : topic.state },
      send: call(mySide === 'buyer' ? server.buyerRate : server.sellerRate, {
        topic_id: topic._id,
        rating_id: rating._id,
        rating_rating_type: ratingType,
        rating_content: content,
        rated_system_message_id: rated._id,
        thanks_system_message_id: thanks._id,
      }),
      onSuccess: [forgetWritten('rating', deal)],
    }
  },
)

/** Rates in a PayPal deal before the other side has confirmed the hand-over. */
const rateEarly = (side: Side, state: TopicState, wrapper: typeof server.buyerExchangedRate) =>
  step<Verdict & { ratingContent?: string }>((deal, { ratingType, ratingContent = '' }) => {
    const thanks = deal.say(side, 'system:thanks_using_tolvane')
    return {
      messages: [thanks],
      topic: { state, [`${side}_rated`]: true },
      send: call(wrapper, {
        topic_typeless_id: deal.topic._id,
        rating_type: ratingType,
        rating_content: ratingContent,
        thanks_message_typeless_id: thanks._id,
      }),
      onSuccess: [forgetWritten('rating', deal)],
    }
  })

export const performBuyerExchangedRate = rateEarly(
  'buyer',
  'buyer_exchanged_with_paypal_rated',
  server.buyerExchangedRate,
)
export const performSellerExchangedRate = rateEarly(
  'owner',
  'seller_exchanged_with_paypal_rated',
  server.sellerExchangedRate,
)
export const performSellerShippedRate = rateEarly('owner', 'seller_shipped_rated', server.sellerShippedRate)
