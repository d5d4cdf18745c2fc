import { type TypedId, typeless } from '../../contract/values'
import { deviceState } from '../../device/core/facility'
import { type GateOptions, requireAuth } from '../account/gates/authGate'
import { changeTolvaneUserCount } from '../account/me/userCounters'
import { currentAsker } from '../data/cache/asker'
import type { ProductPage } from '../data/functions/feedFunctions'
import * as server from '../data/functions/listingFunctions'
import { tapsAhead } from '../data/road/tapsAhead'
import { showCustomRateDialog } from '../prompts/rateAtStoreDialogAction'
import type { AsyncThunk, Thunk } from '../store/action'
import type { RootState } from '../store/currentStore'
import { getMe, getMyTypedId, getMyTypelessId, selectUserType } from '../store/currentUser'
import {
  addMeToProductLikedUsers,
  removeMeFromProductLikedUsers,
  updateEntities,
  updateProductsLikedByUser,
} from '../store/entities/entityActions'
import { getEntity, getIsProductLikedByMe } from '../store/entities/entitySelectors'
import { eventBus } from '../store/eventBus'
import { ACTION_PRODUCT_LIKE_STATE_CHANGED } from '../store/eventNames'
import { formatPriceForEventTracking, type TrackingAttributes } from '../store/tracking/eventTracking'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'

export const getIsLiked = (state: RootState, productTypedId: TypedId<'product'>) =>
  getIsProductLikedByMe(state, { productTypedId, privUserTypelessId: getMyTypelessId(state) })

const isMine = (state: RootState, productTypedId: TypedId<'product'>) =>
  getEntity(state, 'product', productTypedId)?.owner.id === getMyTypedId(state)

/** Changes the heart and both counters on the device. */
const showLike =
  (productTypedId: TypedId<'product'>, liked: boolean): Thunk =>
  (dispatch, getState) => {
    const state = getState()
    if (getIsLiked(state, productTypedId) === liked) return
    const me = getMyTypelessId(state)
    const step = liked ? 1 : -1
    const product = getEntity(state, 'product', productTypedId)
    if (product) {
      // The copy lacks the included records, which would overwrite newer copies of the owner and the category.
      const copy = {
        ...product,
        $transient: undefined,
        likeCount: Math.max(0, (product.likeCount || 0) + step),
      }
      dispatch(updateEntities([copy], { unconditional: true }))
    }
    dispatch(updateProductsLikedByUser(me, { [typeless(productTypedId)]: liked }))
    dispatch((liked ? addMeToProductLikedUsers : removeMeFromProductLikedUsers)(productTypedId, me))
    dispatch(changeTolvaneUserCount(getMyTypedId(state), 'product_like_count', step))
    eventBus.emit(ACTION_PRODUCT_LIKE_STATE_CHANGED, productTypedId, liked)
  }

const likeTaps = deviceState(tapsAhead)

type LikesInReply = Pick<ProductPage, 'products' | 'productLikeMap'>

/**
 * To be called before listings are asked for. The function that it answers corrects the reply where a heart was tapped
 * too late for the server to know of it.
 */
export const keepLaterLikes = (): Thunk<(reply: LikesInReply) => LikesInReply> => (_, getState) => {
  const isLater = likeTaps().laterTaps()
  return ({ products, productLikeMap }) => ({
    products: products.map((product) => {
      const shown = isLater(product._id) && getEntity(getState(), 'product', product.id)
      return shown ? { ...product, likeCount: shown.likeCount } : product
    }),
    productLikeMap: Object.fromEntries(
      Object.entries(productLikeMap).filter(([id]) => !isLater(typeless(id))),
    ),
  })
}

/** Shows the change at once; when the last call has ended, the heart shows what the server holds. */
const setLike =
  (productTypedId: TypedId<'product'>, liked: boolean): AsyncThunk =>
  async (dispatch, getState) => {
    const asker = currentAsker()
    const productId = typeless(productTypedId)
    const { begin, inTurn, end } = likeTaps()
    const tap = begin(productId, getIsLiked(getState(), productTypedId))
    dispatch(showLike(productTypedId, liked))
    try {
      await inTurn(() => dispatch((liked ? server.likeProduct : server.unlikeProduct)(productId)))
      tap.confirmed = liked
    } finally {
      if (end(productId) && !asker.hasLeft()) dispatch(showLike(productTypedId, tap.confirmed))
    }
  }

export const likeProduct =
  ({
    productTypedId,
    etAttributes,
  }: {
    productTypedId: TypedId<'product'>
    etAttributes?: TrackingAttributes
  }): AsyncThunk =>
  async (dispatch, getState) => {
    const state = getState()
    if (isMine(state, productTypedId)) return
    const product = getEntity(state, 'product', productTypedId)
    if (product) {
      dispatch(
        tagEvent(TRACKING_EVENTS.EVENT_LIKE_PRODUCT, {
          ...etAttributes,
          category: getEntity(state, 'category', product.category.id)?.name ?? 'unspecified',
          actual_price: String(product.price),
          actual_price_range: formatPriceForEventTracking(product.price),
          message_user_type: selectUserType(state),
        }),
      )
    }
    const isEveryThird = (getMe(state)?.product_like_count ?? 0) % 3 === 2
    await dispatch(setLike(productTypedId, true))
    if (isEveryThird) dispatch(showCustomRateDialog())
  }

export const unlikeProduct =
  ({ productTypedId }: { productTypedId: TypedId<'product'> }): AsyncThunk =>
  async (dispatch, getState) => {
    if (!isMine(getState(), productTypedId)) await dispatch(setLike(productTypedId, false))
  }

/** What a tap on a heart does. `via` tells analytics which heart it was. */
export const toggleLike =
  (productTypedId: TypedId<'product'>, via: string, gate: GateOptions): Thunk<unknown> =>
  (dispatch, getState) => {
    const toggle = getIsLiked(getState(), productTypedId)
      ? unlikeProduct({ productTypedId })
      : likeProduct({ productTypedId, etAttributes: { via } })
    return dispatch(
      getState().app.isAnonymousUserChatSupported ? toggle : requireAuth(gate, () => dispatch(toggle)),
    )
  }
