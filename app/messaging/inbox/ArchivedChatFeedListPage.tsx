import { useEffect } from 'react'
import noArchivedChats from '../../img/generated/img_no_archived_chats.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { store } from '../../store/currentStore'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Page } from '../../ui/pages/Page'
import { EmptyState } from '../../ui/states/EmptyState'
import { InboxList } from './InboxList'

export function ArchivedChatFeedListPage({ isScreenActive }: ScreenProps<'ArchivedChatFeedListPage'>) {
  useEffect(() => store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_VISITED_ARCHIVED_CHAT_LIST)), [])
  return (
    <Page mfKeyTitle="page.archivedchats.title">
      <InboxList
        isArchived
        filterType="all"
        isScreenActive={isScreenActive}
        empty={
          <EmptyState picture={noArchivedChats} mfKeyText="page.archivedchats.label.no_archived_chats" />
        }
      />
    </Page>
  )
}
