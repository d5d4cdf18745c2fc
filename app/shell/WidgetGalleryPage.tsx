import { showProductSharePanel } from '../promotion/ProductSharePanel'
import { NPSSurveyDialog } from '../prompts/NPSSurveyDialog'
import { executePushNotificationPermissionFlow } from '../prompts/pushPermissionFlow'
import { RateAtStoreDialog } from '../prompts/RateAtStoreCard'
import { showSharePanel } from '../sharing/SharePanel'
import { shareAction } from '../sharing/shareAction'
import type { ShareChannel } from '../sharing/shareChannels'
import { store } from '../store/currentStore'
import { Openers } from '../ui/gallery/popUpSamples'
import { WidgetGallery } from '../ui/gallery/WidgetGallery'
import { Page } from '../ui/pages/Page'

const PROMPTS = {
  'Rate the app': RateAtStoreDialog.show,
  'Survey (once in 30 days)': NPSSurveyDialog.showIfLastSubmitOver30Days,
  'Push permission (iOS)': () => executePushNotificationPermissionFlow({ mustShowOnce: true }),
}

const invite = (channel: ShareChannel) => store.dispatch(shareAction.shareTolvaneWithLink(channel, 'widgets'))

const SHARE_PANELS = {
  Rows: () => showSharePanel({ onShare: invite }),
  Circles: () => showSharePanel({ mode: 'circle', excludeShareChannels: ['direct_chat'], onShare: invite }),
  'Of a listing': () =>
    showProductSharePanel({
      productTypedId: 'product/none',
      shareEventType: 'widgets',
      onShareProduct: invite,
    }),
}

const AREA_SECTIONS = {
  'Share panels': () => <Openers of={SHARE_PANELS} />,
  Prompts: () => <Openers of={PROMPTS} />,
}

/** Only development builds load this file. */
export default function WidgetGalleryPage() {
  return (
    <Page mfKeyTitle="interface.widgets">
      <WidgetGallery areaSections={AREA_SECTIONS} />
    </Page>
  )
}
