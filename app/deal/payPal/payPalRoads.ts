import type { TransactionMethod } from '../../../contract/deals/deals'
import { typeless } from '../../../contract/values'
import { ErrorCode } from '../../../contract/wire/errors'
import { InAppBrowser } from '../../../device/outside/inAppBrowser'
import { blockUserIfNotEmailVerified } from '../../account/gates/emailGate'
import { queryMyself } from '../../account/session/session'
import { currentAsker } from '../../data/cache/asker'
import { ProductQuery } from '../../data/cache/listingFetchers'
import { errorCodeOf } from '../../data/road/requestFailure'
import { push } from '../../navigation/navigationAction'
import type { AsyncThunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
import { inBackground } from '../../store/inBackground'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { isEditedSince, selectProductAndChat, whatIsAnswered } from '../listing/productAndChat'
import { type DealArgs, readDeal } from '../steps/deal'
import * as operations from '../steps/dealOperations'
import { type LinkResult, paypalAction } from './paypalAction'

// The roads that lead through PayPal's own pages. Each settles when the visit is over, however it ended.

type Query = Record<string, string>

interface Resumable {
  /** The app had ended behind PayPal's page, which counts if it was finished, and is not opened again. */
  isResumed?: boolean
}

/**
 * Nothing when another person uses the app by then, or when a later visit counts in place of this one. Without a query the
 * person came back by themselves.
 */
async function visit(url: string, returnsBy: 'onReturnConnect' | 'onReturnCreateOrder') {
  const asker = currentAsker()
  const ends: { query?: Query }[] = []
  const onBack = () => ends.push({})
  await InAppBrowser.show({ url, onBack, [returnsBy]: (query: Query) => ends.push({ query }) })
  return asker.hasLeft() ? null : ends[0]
}

/** An account counts only once PayPal has led back to this device, so nobody can have another person link theirs. */
export const linkPaypalAccount =
  ({ isResumed }: Resumable = {}): AsyncThunk<LinkResult> =>
  async (dispatch) => {
    // PayPal's page may have been finished after the system had ended the app, or after a look at the app.
    const { merchantIdInPayPal: earlierId } = await InAppBrowser.takeReturn()
    const earlier = earlierId ? await dispatch(paypalAction.verify(earlierId)) : false
    if (earlier !== false && earlier.connected) return earlier
    if (isResumed) return earlier
    const end = await visit(await dispatch(paypalAction.connect()), 'onReturnConnect')
    if (!end) return false
    const { merchantIdInPayPal: merchantId } = end.query ?? (await InAppBrowser.takeReturn())
    return dispatch(merchantId ? paypalAction.verify(merchantId) : paypalAction.verifyByTrackingId())
  }

/** Returns whether the owner can take PayPal payments, after linking an account if there was none. */
export const ensurePaypalLinked =
  ({ isResumed }: Resumable = {}): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const isLinked = () => Boolean(getState().privUser.paypalMerchantId)
    // An account may have been linked on another device.
    if (!isLinked()) await dispatch(queryMyself())
    if (isLinked()) return true
    const result = await dispatch(linkPaypalAccount({ isResumed }))
    if (!result) return false
    // PayPal may still need something from the owner, and says what.
    if (result.error) dispatch(alertAction.ok({ preformattedTitle: result.error.message }))
    return result.connected
  }

/** An owner who comes back from PayPal without having connected takes no step. */
export const takeOnceLinked =
  (step: AsyncThunk<unknown>): AsyncThunk<unknown> =>
  async (dispatch) => {
    if (!(await dispatch(ensurePaypalLinked()))) return false
    try {
      return await dispatch(step)
    } catch (failure) {
      // The back end unlinks an account that cannot be paid. The app has to know, so that the next try leads to PayPal.
      inBackground(() => dispatch(queryMyself()))
      throw failure
    }
  }

/**
 * Returns when PayPal's page has led back, which is only a hint: the step that follows counts by the back end's own order.
 * Whoever comes back by themselves, or has looked at the app meanwhile, may have paid in cash: what was approved then goes on
 * by another press.
 */
const approveOrder = async (url: string): Promise<number | undefined> =>
  (await visit(url, 'onReturnCreateOrder'))?.query && Date.now()

/** People part, or pay in cash, while a phone sleeps or a line is dead. */
const isOver = (pressedAt: number) => Date.now() - pressedAt > 60_000

interface PayPalOffer extends DealArgs, Resumable {
  counterValue: number
  /** If absent, the method of the standing PayPal offer. */
  transactionMethod?: TransactionMethod | null
  /** What stood on the screen when it was decided, perhaps before a login. If absent, what stands there now. */
  answers?: string
}

/** Makes, changes or counters a PayPal offer, on either side. Returns whether the offer went out. */
export const offerWithPaypal =
  (args: PayPalOffer): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    if (dispatch(blockUserIfNotEmailVerified())) return false
    const { topic, product, mySide } = readDeal(getState(), args)
    const counters = topic.state === (mySide === 'owner' ? 'buyer_offering_paypal' : 'seller_offering_paypal')
    // A counter-offer cannot change how the item travels, so its order must not either.
    const transactionMethod =
      (!counters && args.transactionMethod) || topic.transaction_method || 'face_to_face'
    const offer = { ...args, transactionMethod }
    const address = { productTypedId: product.id, topicTypedId: args.topicTypedId ?? undefined }
    const whatStands = () => whatIsAnswered(selectProductAndChat(getState(), address))
    const { answers = whatStands() } = args
    /** It may have changed while PayPal's page was open, or behind a login. */
    const isOutdated = async () => {
      await new ProductQuery().fetchProductById(typeless(product.id), { includeIsLikedByMe: false })
      if (whatStands() === answers) return false
      const seeListing = () => dispatch(push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId: product.id }))
      const isEdited = isEditedSince(product, readDeal(getState(), args).product)
      const callback = isEdited ? seeListing : undefined
      dispatch(alertAction.ok({ mfKeyTitle: 'interface.offer_outdated', callback }))
      return true
    }

    if (mySide === 'owner') {
      if (!(await dispatch(ensurePaypalLinked(args))) || (await isOutdated())) return false
      await dispatch(
        (counters ? operations.performSellerRejectAndOffer : operations.performSellerProposePaypalOffer)(
          offer,
        ),
      )
      return true
    }

    let pressedAt: number | undefined = Date.now()
    if (await isOutdated()) return false
    const url = await dispatch(
      topic.state === 'buyer_offering_paypal' && !args.isResumed
        ? operations.performBuyerRefundAndCreatePaypalOrder({ ...offer, topicTypedId: topic.id })
        : operations.performBuyerCreatePaypalOrder({ ...offer, productTypedId: product.id }),
    )
    if (url && !args.isResumed) pressedAt = await approveOrder(url)
    if (!pressedAt || (await isOutdated())) return false
    // No address means that the owner has no account yet: the offer goes out, and is paid once it is accepted.
    const isUnfinished = args.isResumed && !(url && (await dispatch(paypalAction.verifyOrderByUrl(url))))
    if (isUnfinished || isOver(pressedAt)) {
      dispatch(alertAction.ok({ mfKeyTitle: 'interface.offer_not_sent' }))
      return false
    }
    const send = counters
      ? operations.performBuyerRejectAndOffer(offer)
      : operations.performBuyerProposePaypalOffer({ ...offer, sellerOnboarded: url !== null })
    try {
      await dispatch(send)
    } catch (failure) {
      // The chat shows what stands there now, but not what has become of an offer that was approved on PayPal's page.
      if (errorCodeOf(failure) === ErrorCode.Named)
        dispatch(alertAction.ok({ mfKeyTitle: 'interface.offer_outdated' }))
      throw failure
    }
    return true
  }

/**
 * The buyer pays the agreed price, without PayPal's page if that was finished before: the system may have ended the app
 * behind it. Returns whether it was paid.
 */
export const checkOutWithPaypal =
  (args: DealArgs): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const begunAt = Date.now()
    const topicTypedId = readDeal(getState(), args).topic.id
    const url = await dispatch(operations.performBuyerRetrievePaypalOrderUrl({ topicTypedId }))
    if (!url) return false
    const isApproved = await dispatch(paypalAction.verifyOrderByUrl(url))
    const pressedAt = isApproved ? begunAt : await approveOrder(url)
    if (!pressedAt || isOver(pressedAt)) return false
    await dispatch(operations.performBuyerPayWithPaypal(args))
    return true
  }
