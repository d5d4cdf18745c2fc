import type { RecordOf } from '../../contract/records'
import type { MaybeTypedId, TypedId } from '../../contract/values'
import { type LocalPicture, uploadProfileCoverPic } from '../account/me/ownPictures'
import { type MyRecords, updateWithAttributes } from '../account/me/ownRecords'
import { askAfresh } from '../data/cache/asker'
import { RatingFetcher } from '../data/cache/listingFetchers'
import { queryTolvaneUserById } from '../data/functions/appFunctions'
import * as server from '../data/functions/listingFunctions'
import { type AsyncThunk, action, asyncAction } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { getMe, getMyTypedId, isLoggedIn } from '../store/currentUser'
import { updateEntities } from '../store/entities/entityActions'
import * as peopleLists from './peopleLists'
import * as lastActive from './presence/lastActive'
import { getFeaturedProductTypedId, getRatingFetchState } from './tolvaneUser'

const RATINGS_PAGE_SIZE = 50

export const fetchTolvaneUser =
  (userTypedId: TypedId<'tolvane_user'>): AsyncThunk<RecordOf<'tolvane_user'>> =>
  async (dispatch) => {
    const user = await dispatch(queryTolvaneUserById(userTypedId))
    dispatch(updateEntities([user]))
    return user
  }

const fetchTolvaneUserFeaturedProduct =
  (tolvaneUserTypedId: TypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch, getState) => {
    const featured = askAfresh(
      () => dispatch(server.fetchTolvaneUserFeaturedProduct(tolvaneUserTypedId)),
      () => getFeaturedProductTypedId(getState(), tolvaneUserTypedId) ?? null,
    ).then((reply) => {
      const { featured_product: featuredProduct = null, product_promotion: productPromotion = null } = reply
      if (featuredProduct) dispatch(updateEntities([featuredProduct, productPromotion]))
      return { featuredProduct, productPromotion }
    })
    await dispatch(
      asyncAction(ActionTypes.FETCH_TOLVANE_USER_FEATURED_PRODUCT, featured, { tolvaneUserTypedId }),
    )
  }

/** Null clears my featured listing. */
const markFeaturedProduct =
  (productTypedId: TypedId<'product'> | null): AsyncThunk =>
  async (dispatch, getState) => {
    const meta = { productTypedId, tolvaneUserTypedId: getMyTypedId(getState()) }
    await dispatch(
      asyncAction(
        ActionTypes.MARK_FEATURED_PRODUCT,
        dispatch(server.markFeaturedProduct(productTypedId)),
        meta,
      ),
    )
  }

/** The next page, unless one is under way or the last has come. A refresh replaces all with the first page. */
const fetchRatings =
  (tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>, { refresh = false } = {}): AsyncThunk =>
  async (dispatch, getState) => {
    if (!tolvaneUserTypedId) throw new Error('No tolvane user id')
    dispatch(action(ActionTypes.WILL_CALL_FETCH_TOLVANE_USER_RATING, { tolvaneUserTypedId }))
    const list = getRatingFetchState(getState(), tolvaneUserTypedId)
    if (!list || list.isFetching || (list.endReached && !refresh)) return
    const meta = { tolvaneUserTypedId, limit: RATINGS_PAGE_SIZE }
    const page = askAfresh(
      () => new RatingFetcher().fetchRatings({ ...meta, offset: refresh ? 0 : list.offset }),
      () => getRatingFetchState(getState(), tolvaneUserTypedId)?.pinnedRatingTypedIdHeap,
    )
    await dispatch(asyncAction(ActionTypes.FETCH_TOLVANE_USER_RATINGS, page, { ...meta, refresh }))
  }

/** My pinned ratings become exactly these. */
const pinRatings =
  (ratingTypedIds: readonly TypedId<'rating'>[]): AsyncThunk =>
  async (dispatch, getState) => {
    const meta = { ratingTypedIds, tolvaneUserTypedId: getMyTypedId(getState()) }
    await dispatch(asyncAction(ActionTypes.PIN_RATINGS, dispatch(server.pinRatings(ratingTypedIds)), meta))
  }

/** The picture shows as soon as it is uploaded. */
const updateCoverPic =
  (picture: LocalPicture | null | undefined): AsyncThunk<MyRecords | undefined> =>
  async (dispatch, getState) => {
    if (!picture || !isLoggedIn(getState())) return undefined
    const profileCoverPic = await dispatch(uploadProfileCoverPic(picture))
    const me = getMe(getState())
    if (me) dispatch(updateEntities([{ ...me, profileCoverPic }], { unconditional: true }))
    return dispatch(updateWithAttributes({ profileCoverPicAssetName: profileCoverPic.name }))
  }

export const profileAction = {
  fetchTolvaneUser,
  fetchTolvaneUserFeaturedProduct,
  markFeaturedProduct,
  fetchRatings,
  pinRatings,
  updateCoverPic,
  ...peopleLists,
  ...lastActive,
}
