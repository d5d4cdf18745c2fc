import { NPSSurveyDialog } from '../prompts/NPSSurveyDialog'
import { executePushNotificationPermissionFlow } from '../prompts/pushPermissionFlow'
import { RateAtStoreDialog } from '../prompts/RateAtStoreCard'
import { Page } from '../ui/Page'
import { Openers } from '../ui/popUpSamples'
import { WidgetGallery } from '../ui/WidgetGallery'

const PROMPTS = {
  'Rate the app': RateAtStoreDialog.show,
  'Survey (once in 30 days)': NPSSurveyDialog.showIfLastSubmitOver30Days,
  'Push permission (iOS)': () => executePushNotificationPermissionFlow({ mustShowOnce: true }),
}

const AREA_SECTIONS = { Prompts: () => <Openers of={PROMPTS} /> }

/** Only development builds load this file. */
export default function WidgetGalleryPage() {
  return (
    <Page mfKeyTitle="interface.widgets">
      <WidgetGallery areaSections={AREA_SECTIONS} />
    </Page>
  )
}
