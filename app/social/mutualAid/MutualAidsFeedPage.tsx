import { DEFAULT_INSTANCE } from '../../feeds/lists/feedSettings'
import { MutualAidList } from '../../feeds/mutualAid/MutualAidList'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { FEED_TYPE_MUTUAL_AIDS } from '../../store/vocabulary/feedTypes'
import { Page } from '../../ui/pages/Page'
import { useVisitReport } from '../useVisitReport'
import { HelloBanner } from './HelloBanner'

/** Everybody nearby who offers help. */
export function MutualAidsFeedPage() {
  useVisitReport(TRACKING_EVENTS.EVENT_TAP_SEE_ALL_IN_MAIN_FEED)
  return (
    <Page mfKeyTitle="page.mutual_aids_feed.title">
      <HelloBanner mfKey="page.mutual_aids.banner.message1a" />
      <MutualAidList
        instanceKey={DEFAULT_INSTANCE}
        navigationIsActive
        shareEventVia={FEED_TYPE_MUTUAL_AIDS}
        tapEvent={TRACKING_EVENTS.EVENT_TAP_MUTUAL_AID_IN_SEE_ALL}
      />
    </Page>
  )
}
