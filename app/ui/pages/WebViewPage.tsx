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
    /** Without a title the address is shown. Only http and https addresses open. */
    WebViewPage: { url: string; mfKeyTitle?: MessageKey }
  }
}

const renderLoading = () => (
  <View style={styles.loading}>
    <LoadingIndicator />
  </View>
)

const renderError = () => (
  <EmptyState picture={failedPicture} mfKeyTitle="page.webview.label.this_site_cant_be_reached" />
)

export const WEB_VIEW_STATES = { renderLoading, renderError }

/** What fits on a narrow phone beside the lock. */
const LONGEST_HOST = 24

/**
 * The end of a host tells whose page it is, so of a long address only that is shown. Letters of other alphabets could pass
 * for ours, and are shown by their codes.
 */
function titleOf(url: string) {
  const host = /^https?:[/\\]*([^/?#\\]+)/i.exec(url)?.[1] ?? ''
  const plain = host.replace(/^.*@/, '').replace(/[^\x21-\x7e]+/g, encodeURIComponent)
  return plain === host && host.length <= LONGEST_HOST ? url : `…${plain.slice(-LONGEST_HOST)}`
}

export function WebViewPage({ url, mfKeyTitle, navigationAction }: ScreenProps<'WebViewPage'>) {
  const title = mfKeyTitle ? translate(mfKeyTitle) : titleOf(url)
  return (
    <Page
      preformattedTitle={title}
      // People read a lock as "encrypted".
      iconSource={/^https:/i.test(url) ? iconLock : undefined}
      left={<IconButton source={iconClose} mfKeyLabel="verb.close" onPress={() => navigationAction.pop()} />}
    >
      <WebView url={url} title={title} {...WEB_VIEW_STATES} />
    </Page>
  )
}

const styles = StyleSheet.create({ loading: { flex: 1, alignItems: 'center', justifyContent: 'center' } })
