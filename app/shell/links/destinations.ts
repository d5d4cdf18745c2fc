import { NO_ID, type TypedId, typed } from '../../../contract/values'
import { ChatFeedFetcher, DirectTopicFetcher, TopicFetcher } from '../../data/cache/chatFetchers'
import { ProductQuery } from '../../data/cache/listingFetchers'
import { RecordFetcher } from '../../data/cache/RecordFetcher'
import { queryTolvaneUserByIds } from '../../data/functions/appFunctions'
import { prepareDeepLinkIntoItemChat } from '../../deal/chats/itemChat'
import { fetchMessages } from '../../deal/messages/paging'
import { selectSortOrder } from '../../feeds/lists/productListAction'
import { getCurrentRoute } from '../../navigation/navigation'
import { changeTab, popTabToTop, push, replace, resetTabRouteStack } from '../../navigation/navigationAction'
import type { RouteDescription, TabName } from '../../navigation/routes'
import type { AsyncThunk } from '../../store/action'
import { getMyTypedId } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { FEED_TYPE_ALL } from '../../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { SORTING_RECENTLY_ADDED } from '../../store/vocabulary/sortOrders'

// The places that links and notifications lead to. Ids are typeless.

/** Returns whether it found something to open. */
export type Opening = AsyncThunk<boolean>

/** A chat page reports this with the messages that are sent from it. */
export type ChatOrigin = 'notification' | 'universal_link' | 'branch_link'

export const LAZILY = { fetchPolicy: RecordFetcher.FetchPolicyLazy } as const

export const openNothing: Opening = async () => false

/** Selects a tab with nothing above its root but the given screens. */
export const openTab =
  (tab: TabName, ...above: RouteDescription[]): Opening =>
  async (dispatch) => {
    dispatch(changeTab(tab))
    dispatch(above.length > 0 ? resetTabRouteStack(tab, [{ routeName: tab }, ...above]) : popTabToTop(tab))
    return true
  }

type ChatPage = (typeof PAGE_NAMES)[`${'ITEM' | 'GROUP' | 'DIRECT'}_CHAT_PAGE`]

const openChat =
  (
    page: ChatPage,
    ids: Record<string, string> & { groupTypedId?: TypedId<'group'> },
    origin: ChatOrigin,
  ): Opening =>
  async (dispatch, getState) => {
    const routeProps = { ...ids, eventAttrSendMessagefrom: origin }
    dispatch(changeTab(PAGE_NAMES.INBOX_PAGE))
    const { routeName, params } = getCurrentRoute(getState())
    if (routeName === page) {
      // The new chat replaces the open one, or one notification after the other would pile up chats.
      if (Object.entries(ids).some(([name, id]) => params[name] !== id)) dispatch(replace(page, routeProps))
    } else if (page === PAGE_NAMES.GROUP_CHAT_PAGE && ids.groupTypedId) {
      const ofGroup = { ...routeProps, groupTypedId: ids.groupTypedId }
      await dispatch(openTab(PAGE_NAMES.INBOX_PAGE, { routeName: page, routeProps: ofGroup }))
    } else {
      dispatch(push(page, routeProps))
    }
    return true
  }

/** Opens at once when the listing is known; otherwise the chat is looked up first. */
export const openItemChat =
  (topicId: string, origin: ChatOrigin, knownProductId?: string): Opening =>
  async (dispatch) => {
    const productId = knownProductId ?? (await new TopicFetcher().fetchById(topicId, LAZILY))?.product.id
    if (!productId) return false
    const ids = { productTypedId: typed('product', productId), topicTypedId: typed('topic', topicId) }
    inBackground(async () => {
      await dispatch(prepareDeepLinkIntoItemChat(ids))
      await dispatch(
        fetchMessages({ chatTypedId: ids.topicTypedId, isInitialFetch: true, skipFetchFromLocal: true }),
      )
    })
    return dispatch(openChat(PAGE_NAMES.ITEM_CHAT_PAGE, ids, origin))
  }

export const openGroupChat =
  (groupTopicId: string, origin: ChatOrigin): Opening =>
  async (dispatch, getState) => {
    const [row] = await new ChatFeedFetcher().fetchSingleChatFeedOfGroupTopicTypedId({
      tolvaneUserTypedId: getMyTypedId(getState()) ?? NO_ID,
      groupTopicTypedId: typed('group_topic', groupTopicId),
    })
    if (!row?.group) return false
    return dispatch(openChat(PAGE_NAMES.GROUP_CHAT_PAGE, { groupTypedId: row.group.id }, origin))
  }

export const openDirectChat =
  (directTopicId: string, origin: ChatOrigin): Opening =>
  async (dispatch, getState) => {
    const chat =
      getEntity(getState(), 'direct_topic', directTopicId) ??
      (await new DirectTopicFetcher().fetchById(directTopicId))[0]
    if (!chat) return false
    const ids = { directTopicTypedId: typed('direct_topic', directTopicId) }
    return dispatch(openChat(PAGE_NAMES.DIRECT_CHAT_PAGE, ids, origin))
  }

export const openProduct =
  (productId: string): Opening =>
  async (dispatch, getState) => {
    const product = await new ProductQuery().fetchProductById(
      productId,
      { includeIsLikedByMe: false },
      LAZILY,
    )
    if (!product) return false
    dispatch(
      tagEvent(TRACKING_EVENTS.EVENT_PRESS_PRODUCT_IN_FEED_PAGE, {
        name: product.name,
        product_id: product._id,
        category: getEntity(getState(), 'category', product.category?.id)?.name,
        from: 'external',
      }),
    )
    const routeProps = { productTypedId: typed('product', productId), etFrom: 'external source' }
    return dispatch(openTab(PAGE_NAMES.FEED_PAGE, { routeName: PAGE_NAMES.PRODUCT_DETAILS_PAGE, routeProps }))
  }

export const openGroup =
  (groupId: string): Opening =>
  async (dispatch) => {
    dispatch(push(PAGE_NAMES.GROUP_DETAIL_PAGE, { groupTypedId: typed('group', groupId) }))
    return true
  }

export const openProfile =
  (userId: string): Opening =>
  async (dispatch) => {
    const userTypedId = typed('tolvane_user', userId)
    const found = await dispatch(queryTolvaneUserByIds([userTypedId]))
    if (found.length === 0) return false
    dispatch(updateEntities(found))
    dispatch(changeTab(PAGE_NAMES.FEED_PAGE))
    dispatch(push(PAGE_NAMES.PROFILE_PAGE, { userTypedId, src: 'url' }))
    return true
  }

export const openNewestListings = (): Opening => (dispatch) => {
  dispatch(selectSortOrder({ feedType: FEED_TYPE_ALL, name: SORTING_RECENTLY_ADDED }))
  return dispatch(openTab(PAGE_NAMES.FEED_PAGE))
}
