import type { MessageItem } from '../../data/records/messageSync'
import { timeHelper } from '../../i18n/timeHelper'
import { translate } from '../../i18n/translate'
import { CHAT_TIMESTAMP_VIEW_INTERVAL } from '../../store/vocabulary/limits'

const sectionOf = ({ sortKey }: MessageItem) => Math.floor(sortKey / CHAT_TIMESTAMP_VIEW_INTERVAL)

/** Whether the time stands above a message. */
export const hasStamp = (item: MessageItem, older: MessageItem | undefined) =>
  !older || sectionOf(item) !== sectionOf(older)

export function stampText(time: Date): string {
  if (timeHelper.isToday(time))
    return translate('page.chat.label.today_time', { TIME: timeHelper.format(time, 'h:mm a') })
  return timeHelper.format(time, timeHelper.isSameYear(time) ? 'D MMM h:mm a' : 'D MMM YYYY h:mm a')
}
