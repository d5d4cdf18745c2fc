import type { RecordOf } from '../../../contract/records'
import { type MaybeId, sameIds } from '../../../contract/values'
import { timeHelper } from '../../i18n/timeHelper'
import { translate } from '../../i18n/translate'
import { fullNameOf } from '../../people/names'
import { formatSearchAlert } from '../../search/alerts/formatSearchAlert'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { otherSideOf } from '../directChat/directChat'
import { roleOf } from '../messages/parties'
import { chatPreview, itemChatPreview, type Reader } from './previews'

type Row = RecordOf<'chat_feed'>

export interface RowContent {
  /** Whose picture the row has. */
  about: RecordOf<'product' | 'group' | 'tolvane_user'>
  title: string
  subtitle?: string
  preview: string
}

function itemRow(state: RootState, row: Row, reader: Reader): RowContent | null {
  const product = getEntity(state, 'product', row.product?.id)
  const topic = getEntity(state, 'topic', row.topic?.id)
  const alert = getEntity(state, 'search_alert', row.search_alert?.id)
  const isAlert = row.feed_type === 'search_alert'
  if (!product || !(topic || isAlert)) return null
  const them = sameIds(product.owner.id, reader.myTypedId) ? topic?.product_buyer : product.owner
  const NAME = alert && formatSearchAlert(state, alert)
  const isGuest = topic && roleOf(reader.myTypedId, product.owner.id, topic.product_buyer.id) === 'member'
  return {
    about: product,
    title: fullNameOf(reader.personOf(them?.id)),
    // A title could be news of a payment.
    subtitle: isGuest ? translate('interface.chat.as_guest', { NAME: product.name }) : product.name,
    preview:
      topic && !isAlert
        ? itemChatPreview(topic, product, reader)
        : translate('page.inbox.label.your_alert_for_name_just_found_this', { NAME }),
  }
}

function groupRow(state: RootState, row: Row, reader: Reader): RowContent | null {
  const group = getEntity(state, 'group', row.group?.id)
  const chat = getEntity(state, 'group_topic', row.group_topic?.id)
  return group && chat && { about: group, title: group.name, preview: chatPreview(chat, reader) }
}

function directRow(state: RootState, row: Row, reader: Reader): RowContent | null {
  const chat = getEntity(state, 'direct_topic', row.direct_topic?.id)
  const them = chat && reader.personOf(otherSideOf(chat, reader.myTypedId))
  return chat && them && { about: them, title: fullNameOf(them), preview: chatPreview(chat, reader) }
}

const KINDS: Record<Row['feed_type'], typeof itemRow> = {
  normal: itemRow,
  search_alert: itemRow,
  group: groupRow,
  direct: directRow,
  tolvanebot: directRow,
}

/** Null for a row whose chat the app does not have. */
export function getRowContent(state: RootState, row: Row): RowContent | null {
  const personOf = (id: MaybeId) => getEntity(state, 'tolvane_user', id)
  const payPalOffered = state.options.payPalOffered === true
  return KINDS[row.feed_type](state, row, { myTypedId: getMyTypedId(state), personOf, payPalOffered })
}

export function rowTimeText(time: Date): string {
  if (timeHelper.isToday(time)) return timeHelper.format(time, 'h:mm a')
  if (timeHelper.isWithinOneWeekOld(time)) return timeHelper.getHumanReadableTimeAgo(time)
  return timeHelper.format(time, timeHelper.isSameYear(time) ? 'D MMM' : 'D MMM YYYY')
}
