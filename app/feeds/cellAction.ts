import type { TypedId } from '../../contract/values'
import { requireAuth, showLogin } from '../account/gates/authGate'
import { presentSellPageWithLocationRequired } from '../account/gates/presentSellPage'
import * as likes from '../deal/likes'
import { push } from '../navigation/navigationAction'
import { showBoostPlanDetails } from '../promotion/boostPurchase'
import { getRunningPromotion } from '../promotion/productPromotion'
import { showPromoteProductDialog } from '../promotion/productPromotionAction'
import type { Thunk } from '../store/action'
import { alertAction } from '../store/alerts/alertAction'
import { isLoggedIn } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { targetFacebook, targetSkygear } from '../store/tracking/eventTracking'
import { tagABTestCase, tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import type { SortOrder } from '../store/vocabulary/sortOrders'
import type { ListType } from './lists/feedSettings'
import { selectSortOrder } from './lists/productListAction'
import { getSortOrderForFeed } from './lists/productListState'

/** What analytics and the next screen call a feed. */
const ORIGIN_NAMES: Partial<Record<ListType, string>> = {
  all: 'feed',
  likes: 'like',
  free: 'free',
  friend: 'friend',
  group: 'group',
  new: 'new',
  personalized: 'personalized',
  profile: 'profile',
  related: 'related',
  search: 'search',
  'trending-chats': 'trending-chats',
  'trending-likes': 'trending-likes',
  'with-team': 'team-listing-in-groups',
}

export interface TapDetails {
  /** The cell is in section 0. */
  isNearbyProduct: boolean
  /** Set for a cell that is no listing. */
  $type?: string
}

const openListing =
  (
    productTypedId: TypedId<'product'>,
    feedType: ListType,
    details: TapDetails & { etFrom?: string },
  ): Thunk =>
  (dispatch, getState) => {
    const state = getState()
    const product = getEntity(state, 'product', productTypedId)
    if (!product) return
    const attributes = {
      name: product.name,
      product_id: product._id,
      category: getEntity(state, 'category', product.category.id)?.name,
      via: details.isNearbyProduct ? 'nearby' : 'further',
      from: ORIGIN_NAMES[feedType],
      sorting: getSortOrderForFeed(state, feedType)[0],
    }
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_PRESS_PRODUCT_IN_FEED_PAGE, attributes))
    dispatch(
      tagABTestCase(
        TRACKING_EVENTS.AB_PRESS_A_PRODUCT_IN_FEED_PAGE,
        attributes,
        targetSkygear | targetFacebook,
      ),
    )
    if (product.disabled) {
      const mfKeyContent = 'page.product_details.alert.content.sorry_this_product_has_been_removed'
      dispatch(alertAction.ok({ mfKeyContent }))
      return
    }
    dispatch(
      feedType === 'my-likes'
        ? push(PAGE_NAMES.ITEM_CHAT_PAGE, { productTypedId, eventAttrSendMessagefrom: attributes.from })
        : push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId, etFrom: details.etFrom }),
    )
  }

const toggleLike = ({ id, productLiked }: { id: TypedId<'product'>; productLiked: boolean }) =>
  likes.toggleLike(id, 'feed', { via: productLiked ? 'productlist:unlike' : 'productlist:like' })

const openBoost =
  ({ id }: { id: TypedId<'product'> }): Thunk<unknown> =>
  (dispatch, getState) => {
    const promotion = getRunningPromotion(getState(), id)
    if (!isLoggedIn(getState())) return dispatch(showLogin({}, 'productlist:boost'))
    if (promotion) return dispatch(showBoostPlanDetails(promotion.id))
    return dispatch(showPromoteProductDialog({ productTypedId: id, via: 'feed_boost_button' }))
  }

/** `via` tells the login where it was asked for, `from` the sell page. */
const startSelling =
  (via: string, from: string): Thunk =>
  (dispatch) =>
    dispatch(requireAuth({ via }, () => dispatch(presentSellPageWithLocationRequired({}, from))))

const changeSorting =
  (feedType: ListType, name: SortOrder): Thunk =>
  (dispatch, getState) => {
    if (name === getSortOrderForFeed(getState(), feedType)[0]) return
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_CHANGE_FEED_SORTING, { sort: name, via: ORIGIN_NAMES[feedType] }))
    dispatch(selectSortOrder({ feedType, name }))
  }

const tagPinch = () => tagEvent(TRACKING_EVENTS.EVENT_PINCH_AND_ZOOM_ITEM_PHOTO, { via: 'feed' })

/** What the cells and controls of a list do when they are touched. */
export const cellAction = { openListing, toggleLike, openBoost, startSelling, changeSorting, tagPinch }
