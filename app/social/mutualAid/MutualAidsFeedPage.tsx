import { DEFAULT_INSTANCE } from '../../feeds/lists/feedSettings'
import { MutualAidList } from '../../feeds/mutualAid/MutualAidList'
import { goToMutualAid } from '../../feeds/mutualAid/mutualAidsAction'
import type { SectionFacts } from '../../feeds/ProductList'
import pictureNobody from '../../img/generated/img_state_no_results.png'
import { store } from '../../store/currentStore'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { FEED_TYPE_MUTUAL_AIDS } from '../../store/vocabulary/feedTypes'
import { Button } from '../../ui/buttons/Button'
import { Page } from '../../ui/pages/Page'
import { EmptyState } from '../../ui/states/EmptyState'
import { useVisitReport } from '../useVisitReport'
import { HelloBanner } from './HelloBanner'

const onOfferHelp = () => store.dispatch(goToMutualAid())

const renderNobody = ({ section, overallEmpty }: SectionFacts) =>
  section === 0 &&
  overallEmpty && (
    <EmptyState picture={pictureNobody} mfKeyText="interface.no_help_nearby">
      <Button mfKey="page.feed.landing.mutual_aids.offer_help" onPress={onOfferHelp} />
    </EmptyState>
  )

/** Everybody nearby who offers help. */
export function MutualAidsFeedPage() {
  useVisitReport(TRACKING_EVENTS.EVENT_TAP_SEE_ALL_IN_MAIN_FEED)
  return (
    <Page mfKeyTitle="page.mutual_aids_feed.title">
      <HelloBanner mfKey="page.mutual_aids.banner.message1a" />
      <MutualAidList
        instanceKey={DEFAULT_INSTANCE}
        navigationIsActive
        renderSectionHeader={renderNobody}
        shareEventVia={FEED_TYPE_MUTUAL_AIDS}
        tapEvent={TRACKING_EVENTS.EVENT_TAP_MUTUAL_AID_IN_SEE_ALL}
      />
    </Page>
  )
}
