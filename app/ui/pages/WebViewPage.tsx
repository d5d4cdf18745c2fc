/*
 * Shows one web address inside the app, under a bar with a translated title and a button that pops
 * the screen. The views for loading and for failure are kept together in one object, which is
 * spread onto the web view as props.
 */
import { StyleSheet, View } from 'react-native'
import { WebView } from '../../../device/outside/webView'
import { type MessageKey, translate } from '../../i18n/translate'
import iconLock from '../../img/generated/ic_paypal_web_lock.png'
import failedPicture from '../../img/generated/img_state_failed.png'
import iconClose from '../../img/generated/profile-cancel.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { IconButton } from '../buttons/IconButton'
import { EmptyState } from '../states/EmptyState'
import { LoadingIndicator } from '../states/LoadingIndicator'
import { Page } from './Page'

declare module '../../navigation/routes' {
  interface RouteParams {
    /** For pages of our own. Those of others open in the phone's browser, which tells whose they are. */
    WebViewPage: { url: string; mfKeyTitle: MessageKey }
  }
}

/**
 * `styles` is declared at the end of the module. That works because this body runs only when
 * called, after the whole module has been evaluated.
 */
const renderLoading = () => (
  <View style={styles.loading}>
    <LoadingIndicator />
  </View>
)

const renderError = () => (
  <EmptyState picture={failedPicture} mfKeyTitle="page.webview.label.this_site_cant_be_reached" />
)

export const WEB_VIEW_STATES = { renderLoading, renderError }

export function WebViewPage({ url, mfKeyTitle, navigationAction }: ScreenProps<'WebViewPage'>) {
  return (
    <Page
      mfKeyTitle={mfKeyTitle}
      // People read a lock as "encrypted".
      iconSource={/^https:/i.test(url) ? iconLock : undefined}
      left={<IconButton source={iconClose} mfKeyLabel="verb.close" onPress={() => navigationAction.pop()} />}
    >
      <WebView url={url} title={translate(mfKeyTitle)} {...WEB_VIEW_STATES} />
    </Page>
  )
}

const styles = StyleSheet.create({ loading: { flex: 1, alignItems: 'center', justifyContent: 'center' } })
