import type { NotificationData, NotificationType } from '../../../contract/wire/channels'
import { changeTab } from '../../navigation/navigationAction'
import { alertAction } from '../../store/alerts/alertAction'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import {
  type Opening,
  openDirectChat,
  openGroup,
  openGroupChat,
  openItemChat,
  openNewestListings,
  openNothing,
  openProduct,
  openProfile,
} from './destinations'
import { DEAD_LINK } from './inboundLinks'

type Data = Partial<NotificationData>

const ABOUT_A_PERSON: readonly (NotificationType | undefined)[] = [
  'liked_item',
  'new_user_from_contact_book',
  'new_friend',
]

/** Some platforms deliver every value as a text. */
const isSet = (flag: unknown) => flag === true || flag === 'true'

const openSearchTab: Opening = async (dispatch) => {
  dispatch(changeTab(PAGE_NAMES.SEARCH_PRODUCT_PAGE))
  return true
}

function destinationOf(data: Data): Opening {
  const { tolvane_notification_type: type, tolvane_tolvane_user_id: userId } = data
  const hasProfile = userId && !isSet(data.tolvane_tolvane_user_is_anonymous)
  if (hasProfile && ABOUT_A_PERSON.includes(type)) return openProfile(userId)
  if (data.topic_id) return openItemChat(data.topic_id, 'notification', data.tolvane_product_id)
  if (data.tolvane_product_id) return openProduct(data.tolvane_product_id)
  if (data.tolvane_group_id) return openGroup(data.tolvane_group_id)
  if (data.tolvane_group_topic_id) return openGroupChat(data.tolvane_group_topic_id, 'notification')
  if (data.tolvane_direct_topic_id) return openDirectChat(data.tolvane_direct_topic_id, 'notification')
  if (type === 'region_feed_new_products' || type === 'weekly') return openNewestListings()
  if (type === 'trending_searches_push') return openSearchTab
  return openNothing
}

/** Opens what a tapped notification is about, unless a registered handler takes it over, or says that it is gone. */
export const openNotification =
  (data: Data): Opening =>
  async (dispatch, getState) => {
    const answers = [...getState().app.onClickNotificationHandlers].reverse().map((handler) => handler(data))
    if (answers.includes(true)) return true
    const opening = destinationOf(data)
    const isOpened = await dispatch(opening)
    if (!isOpened && opening !== openNothing) dispatch(alertAction.ok(DEAD_LINK))
    return isOpened
  }
