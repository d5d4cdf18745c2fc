import { blockUserIfNotEmailVerified } from '../../account/gates/emailGate'
import { fetchItemChat } from '../../data/functions/chatFunctions'
import * as server from '../../data/functions/dealFunctions'
import type { AsyncThunk } from '../../store/action'
import { updateEntities } from '../../store/entities/entityActions'
import { type DealArgs, readDeal, sale } from './deal'
import { plain, step, ungatedStep } from './frame'

const requestPickUp = ungatedStep((deal) => ({
  ...plain(deal, server.requestPickUp, deal.say('buyer', 'system:request_pick_up')),
  topic: { state: 'requested_for_pick_up' },
}))

/** The request needs a topic, which the back end makes when the chat of a free listing is fetched. */
export const performRequestPickUp =
  (args: DealArgs): AsyncThunk =>
  async (dispatch, getState) => {
    if (dispatch(blockUserIfNotEmailVerified())) return
    const deal = readDeal(getState(), args)
    if (deal.hasTopic) return dispatch(requestPickUp(args))
    const { product, topic } = await dispatch(fetchItemChat({ productTypelessId: deal.product._id }))
    dispatch(updateEntities([product, topic]))
    // Without a topic the listing is gone, as the chat now shows.
    if (topic) await dispatch(requestPickUp({ topicTypedId: topic.id }))
  }

export const performCancelPickUp = step((deal) => ({
  ...plain(deal, server.cancelPickUp, deal.say('buyer', 'system:cancel_pick_up')),
  topic: { state: 'state_listing' },
}))

export const performRejectPickUp = step((deal) => ({
  ...plain(deal, server.rejectPickUp, deal.say('owner', 'system:reject_pick_up')),
  topic: { state: 'state_listing' },
}))

export const performAcceptPickUp = step((deal) => ({
  ...plain(deal, server.acceptPickUp, deal.say('owner', 'system:accept_pick_up')),
  topic: { state: 'accepted_pick_up', sold: true },
  product: sale(deal),
}))
