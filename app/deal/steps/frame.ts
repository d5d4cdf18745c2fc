import type { ChatRecordType, Topic } from '../../../contract/deals/chatRecords'
import type { DealReply } from '../../../contract/deals/deals'
import { isByPaypal } from '../../../contract/deals/topicStates'
import type { Product } from '../../../contract/listings/listingRecords'
import type { AnyRecord, RecordOf } from '../../../contract/records'
import type { MaybeTypedId } from '../../../contract/values'
import type { Press, SenderGeo } from '../../../contract/wire/arguments'
import { ErrorCode, PAYMENT_FAILED } from '../../../contract/wire/errors'
import { blockUserIfNotEmailVerified } from '../../account/gates/emailGate'
import { changeTolvaneUserCount } from '../../account/me/userCounters'
import { type Asker, askUntilAnswered, currentAsker } from '../../data/cache/asker'
import { errorCodeOf, isServerError, isUncertain } from '../../data/road/requestFailure'
import { serverNow } from '../../data/road/serverClock'
import { alertUnlessTold, markAsTold } from '../../data/road/telling'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import {
  removeOptimisticEntities,
  updateEntities,
  updateOptimisticEntities,
} from '../../store/entities/entityActions'
import { getEntity, getOptimisticTopicByCompositeKey } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { forgetText, textKey } from '../../store/storage/keptTexts'
import { fetchAll } from '../chats/itemChat'
import { hasArrived } from '../messages/chain'
import { fetchNewest } from '../messages/paging'
import { applyPrivUserFromReply, senderGeoArgs } from '../outgoing'
import { type Deal, type DealArgs, readDeal } from './deal'

type Counter = 'preexchange_product_count' | 'selling_count' | 'thumbsUpCount'
type Counts = Partial<Record<Counter, number>>
type Effect = Thunk<unknown> | false | undefined

/** What is particular to one step of a deal. `step` does what all steps have in common. */
export interface Step {
  /** Shown at once, in this order. */
  messages: RecordOf<'message'>[]
  /** What the messages refer to. */
  records?: AnyRecord[]
  /** The guesses that show until the back end has answered. */
  topic?: Partial<Topic>
  product?: Partial<Product>
  counts?: { owner?: Counts; buyer?: Counts }
  send: (press: SenderGeo & Press) => AsyncThunk<DealReply>
  onStart?: Effect[]
  onSuccess?: Effect[]
  /** A refusal that the back end words for the person is shown to them. */
  showsRefusal?: boolean
}

/** A call of `wrapper`, to which the frame adds when and where it was pressed. */
export const call =
  <Request extends object>(
    wrapper: (request: Request) => AsyncThunk<DealReply>,
    request: NoInfer<Request>,
  ): Step['send'] =>
  (press) =>
    wrapper({ ...request, ...press })

/** Forgets what was written in a step's sheet, once the back end has it. Until then the sheet opens with that text. */
export const forgetWritten = (purpose: 'offer' | 'rating', { product, topic }: Deal) =>
  forgetText(textKey(purpose, product.id, topic.product_buyer.id))

/** Stores the records of a reply, unless newer copies are there: the other side's next step may have arrived first. */
export const applyReply =
  (reply: DealReply, asker: Asker): Thunk =>
  (dispatch) => {
    dispatch(applyPrivUserFromReply(reply))
    const records = [...(reply.products ?? []), ...(reply.topics ?? [])]
    dispatch(updateEntities(records))
    asker.keep(records)
  }

const count =
  ({ topic, state: atStart }: Deal, counts: Step['counts'], direction: 1 | -1): Thunk =>
  (dispatch, getState) => {
    for (const side of ['owner', 'buyer'] as const) {
      const { id } = topic[`product_${side}`]
      const [before, now] = [atStart, getState()].map((state) => getEntity(state, 'tolvane_user', id))
      // Counters that the back end has sent since the start of the step are right already.
      if (before?.updatedAt.getTime() !== now?.updatedAt.getTime()) continue
      for (const [counter, delta] of Object.entries(counts?.[side] ?? {}) as [Counter, number][])
        dispatch(changeTolvaneUserCount(id, counter, direction * delta))
    }
  }

const takeBack =
  ({ topic }: Deal, listKey: MaybeTypedId<ChatRecordType>, messages: Step['messages']): Thunk =>
  (dispatch, getState) => {
    // A chat that got its topic meanwhile has taken the messages of its temporary list along.
    const parties = { productTypedId: topic.product.id, buyerTypedId: topic.product_buyer.id }
    const lists = new Set([listKey, getOptimisticTopicByCompositeKey(getState(), parties).entity?.id])
    // A message that the back end has sent back stays: the step was taken, and only its reply was lost.
    const unsent = messages.filter(({ id }) => !hasArrived(getEntity(getState(), 'message', id)))
    for (const chatTypedId of lists) {
      for (const message of unsent)
        dispatch(action(ActionTypes.MESSAGE_SYNC_REMOVE_MESSAGE, { chatTypedId, message }))
    }
  }

/** A refused step was mostly offered by a screen that has missed some news, and would go on offering it. */
const catchUp =
  ({ product, topic, hasTopic }: Deal): AsyncThunk<RecordOf<'topic'> | null | undefined> =>
  async (dispatch) => {
    const topicTypedId = hasTopic ? topic.id : undefined
    const now = await dispatch(fetchAll({ productTypedId: product.id, topicTypedId, skipEnsureTopic: true }))
    if (now?.topic) await dispatch(fetchNewest(now.topic.id))
    return now?.topic
  }

/** The chat explains a named refusal by its new state, and a failed payment by a message, unless the step shows that itself. */
const isToldByChat = ({ showsRefusal }: Step, code?: number) =>
  code === ErrorCode.Named || (!showsRefusal && code === PAYMENT_FAILED)

/** Makes an operation as `step` does, for the few steps that somebody with an unverified e-mail address may take. */
export const ungatedStep =
  <Args extends object = DealArgs>(describe: (deal: Deal, args: Args & DealArgs) => Step) =>
  (args: Args & DealArgs): AsyncThunk =>
  async (dispatch, getState) => {
    const deal = readDeal(getState(), args)
    const step = describe(deal, args)
    const { messages } = step
    const chatTypedId = args.chatTypedId || (deal.hasTopic ? deal.topic.id : args.tempChatTypedId)
    // On a line that answers nothing, people would put the phone away and believe that their money is safe. So a step
    // that PayPal has a part in shows once it is taken, and until then the chat tells that there is no answer.
    const isAwaited = isByPaypal(deal.topic) || messages.some(({ type }) => type.includes('paypal'))
    const guesses = isAwaited
      ? [deal.hasTopic ? deal.topic : deal.product]
      : [step.product && { ...deal.product, ...step.product }, step.topic && { ...deal.topic, ...step.topic }]
    const run = (effects: Effect[] = []) => {
      for (const effect of effects) if (effect) dispatch(effect)
    }

    const guess = () => {
      const news = messages.filter(({ id }) => !hasArrived(getEntity(getState(), 'message', id)))
      dispatch(updateEntities([...(step.records ?? []), ...news]))
      dispatch(action(ActionTypes.MESSAGE_SYNC_ADD_MESSAGES, { chatTypedId, messages: news }))
    }
    const begin = () => run([count(deal, step.counts, 1), ...(step.onStart ?? [])])
    dispatch(updateOptimisticEntities(guesses, { unconditional: true }))
    if (!isAwaited) {
      guess()
      begin()
    }
    const asker = currentAsker()
    const pressed_at = new Date(serverNow()).toISOString()
    try {
      const reply = await dispatch(step.send({ ...senderGeoArgs(deal.state), pressed_at }))
      if (asker.hasLeft()) return
      if (isAwaited) begin()
      run([applyReply(reply, asker), ...(step.onSuccess ?? [])])
      // Where event connections do not get through, nobody else brings the messages.
      if (isAwaited) for (const { id } of reply.topics ?? []) inBackground(() => dispatch(fetchNewest(id)))
    } catch (failure) {
      if (isAwaited && isUncertain(failure)) {
        const now = await askUntilAnswered(() => dispatch(catchUp(deal)))
        // The step was taken, or another one: the chat shows which.
        if (now && (now.state !== deal.topic.state || now.counterValue !== deal.topic.counterValue)) return
      }
      if (!isAwaited) run([takeBack(deal, chatTypedId, messages), count(deal, step.counts, -1)])
      if (asker.hasLeft()) throw failure
      if (isToldByChat(step, errorCodeOf(failure))) markAsTold(failure)
      else dispatch(alertUnlessTold(failure))
      if (isServerError(failure)) inBackground(() => dispatch(catchUp(deal)))
      throw failure
    } finally {
      dispatch(removeOptimisticEntities(guesses))
    }
  }

/**
 * Makes the operation for a step of a deal. Unless PayPal has a part in it, the step shows at once; the back end's
 * records then take the place of the guesses, or everything is taken back and the failure reaches the caller.
 */
export const step =
  <Args extends object = DealArgs>(describe: (deal: Deal, args: Args & DealArgs) => Step) =>
  (args: Args & DealArgs): AsyncThunk =>
  async (dispatch, getState) => {
    // Money may wait for the next step of a deal that is agreed.
    if (readDeal(getState(), args).topic.sold || !dispatch(blockUserIfNotEmailVerified()))
      await dispatch(ungatedStep(describe)(args))
  }

/** The message and the call of a step that sends nothing but its chat and the id of that one message. */
export const plain = (
  { topic }: Deal,
  wrapper: (request: { topic_typeless_id: string; message_typeless_id: string }) => AsyncThunk<DealReply>,
  message: RecordOf<'message'>,
): Step => ({
  messages: [message],
  send: call(wrapper, { topic_typeless_id: topic._id, message_typeless_id: message._id }),
})
