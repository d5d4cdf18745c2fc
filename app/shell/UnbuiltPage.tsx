import type { MessageKey } from '../i18n/translate'
import { Page } from '../ui/pages/Page'
import { EmptyState } from '../ui/states/EmptyState'

/** The page of a route whose screen does not exist yet: its title, and a line that says so. */
export const unbuilt = (mfKeyTitle: MessageKey) =>
  function UnbuiltPage() {
    return (
      <Page mfKeyTitle={mfKeyTitle}>
        <EmptyState mfKeyText="interface.unbuilt_page" />
      </Page>
    )
  }
