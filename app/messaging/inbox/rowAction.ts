import type { RecordOf } from '../../../contract/records'
import { NO_ID, type TypedId, typeless } from '../../../contract/values'
import { AUTH_LEVEL, requireAuth } from '../../account/gates/authGate'
import { archiveChatFeed, unarchiveChatFeed } from '../../deal/inbox/chatFeedAction'
import { prefetchMessages } from '../../deal/messages/paging'
import { openInvitePage } from '../../groups/openInvitePage'
import { dismissModal, presentModal, push } from '../../navigation/navigationAction'
import { showProductSharePanel } from '../../promotion/ProductSharePanel'
import { formatSearchAlert } from '../../search/alerts/formatSearchAlert'
import { removeSearchAlertAndSaySo } from '../../search/alerts/removeSearchAlert'
import type { AsyncThunk, Thunk } from '../../store/action'
import { type ActionSheetItem, actionSheetAction } from '../../store/alerts/actionSheetAction'
import { selectUserType } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

type Row = RecordOf<'chat_feed'>

function pushChatOf({ id, product, topic, group, direct_topic }: Row): Thunk {
  const origin = { eventAttrSendMessagefrom: 'inbox' }
  if (direct_topic)
    return push(PAGE_NAMES.DIRECT_CHAT_PAGE, { ...origin, directTopicTypedId: direct_topic.id })
  if (group) return push(PAGE_NAMES.GROUP_CHAT_PAGE, { ...origin, groupTypedId: group.id })
  const ids = { productTypedId: product?.id ?? NO_ID, topicTypedId: topic?.id, chatFeedTypedId: id }
  return push(PAGE_NAMES.ITEM_CHAT_PAGE, { ...origin, ...ids })
}

const enterChat =
  (row: Row): AsyncThunk =>
  async (dispatch, getState) => {
    await dispatch(prefetchMessages({ chatTypedId: (row.topic ?? row.group_topic ?? row.direct_topic)?.id }))
    const attributes = { message_user_type: selectUserType(getState()) }
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_NAVIGATE_TO_CHAT_PAGE_FROM_CONVERSATION_LIST, attributes))
    dispatch(pushChatOf(row))
  }

/** Settles when the chat has been opened, or a login has been asked for. */
export const openRow =
  (row: Row): AsyncThunk =>
  async (dispatch, getState) => {
    if (row.feed_type !== 'search_alert') return dispatch(enterChat(row))
    const search_alert_id = typeless(row.search_alert?.id)
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_SEARCH_ALERT_PRESSED_FROM_CHAT_LIST, { search_alert_id }))
    const minAuthLevel = getState().app.isAnonymousUserChatSupported ? AUTH_LEVEL.WITH_NAME : undefined
    await dispatch(
      requireAuth({ via: 'search-alert', minAuthLevel, dialog: { showSearchAlertSlide: true } }, () =>
        dispatch(enterChat(row)),
      ),
    )
  }

export const toggleArchived =
  ({ id: chatFeedTypedId, is_archived }: Row): Thunk =>
  (dispatch) => {
    dispatch(tagEvent(TRACKING_EVENTS[is_archived ? 'EVENT_UNARCHIVE_CHATS' : 'EVENT_ARCHIVE_CHATS']))
    return dispatch((is_archived ? unarchiveChatFeed : archiveChatFeed)({ chatFeedTypedId }))
  }

export const shareFromInbox = (productTypedId: TypedId<'product'>) =>
  showProductSharePanel({ productTypedId, shareEventType: 'inbox', shareEventVia: 'inbox' })

/** A chat of two people about nothing in particular has no menu. */
export const hasMenu = (row: Row) => Boolean(row.product || row.group)

export const showRowMenu =
  ({ product, group, search_alert, feed_type }: Row): Thunk =>
  (dispatch, getState) => {
    const items: ActionSheetItem[] = []
    if (product) {
      const see = push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId: product.id })
      items.push(
        { mfKey: 'page.inbox.label.see_item', callback: () => dispatch(see) },
        { mfKey: 'page.inbox.label.share_item', callback: () => shareFromInbox(product.id) },
      )
    }
    const alert = getEntity(getState(), 'search_alert', search_alert?.id)
    if (feed_type === 'search_alert' && alert?.enabled) {
      items.push({
        mfKey: 'page.product_details.label.remove_alert_for_',
        mfArgs: { NAME: formatSearchAlert(getState(), alert) },
        callback: () => dispatch(removeSearchAlertAndSaySo(alert.id)),
      })
    }
    if (group) {
      const groupTypedId = group.id
      const browse = push(PAGE_NAMES.GROUP_DETAIL_PAGE, { groupTypedId, etAttrFrom: 'chat' })
      const info = presentModal(PAGE_NAMES.GROUP_INFO_PAGE, {
        groupTypedId,
        onLeftGroup: () => dispatch(dismissModal()),
      })
      items.push(
        { mfKey: 'page.inbox.label.browse_group_items', callback: () => dispatch(browse) },
        { mfKey: 'page.inbox.label.share_group', callback: () => dispatch(openInvitePage(groupTypedId)) },
        { mfKey: 'page.group_settings.title', callback: () => dispatch(info) },
      )
    }
    dispatch(actionSheetAction.show({ items }))
  }
