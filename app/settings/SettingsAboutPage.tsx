import type { ScreenProps } from '../navigation/screenProps'
import { legalPageUrl } from '../store/vocabulary/links'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Page } from '../ui/pages/Page'
import { SettingsGroup, SettingsList } from './SettingsItem'

const LEGAL_PAGES = [
  ['term.terms_of_use', 'terms-of-use'],
  ['term.privacy_policy', 'privacy-policy'],
  ['term.cookies_policy', 'cookies-policy'],
  ['term.acceptable_use_policy', 'acceptable-use-policy'],
] as const

export function SettingsAboutPage({ navigationAction }: ScreenProps<'SettingsAboutPage'>) {
  const rows = LEGAL_PAGES.map(([mfKey, name]) => ({
    mfKey,
    onPress: () =>
      navigationAction.push(PAGE_NAMES.WEB_VIEW_PAGE, { url: legalPageUrl(name), mfKeyTitle: mfKey }),
  }))
  return (
    <Page mfKeyTitle="page.settings_about.title">
      <SettingsList>
        <SettingsGroup rows={rows} />
      </SettingsList>
    </Page>
  )
}
