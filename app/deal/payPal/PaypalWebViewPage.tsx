import { Component, createRef } from 'react'
import { parseAddress } from '../../../device/core/address'
import { WebView, type WebViewHandle } from '../../../device/outside/webView'
import { appConfig } from '../../config/appConfig'
import { translate } from '../../i18n/translate'
import iconLock from '../../img/generated/ic_paypal_web_lock.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { Page } from '../../ui/pages/Page'
import { WEB_VIEW_STATES } from '../../ui/pages/WebViewPage'

type OnReturn = (query?: Record<string, string>) => void

declare module '../../navigation/routes' {
  interface RouteParams {
    PaypalWebViewPage: {
      url: string
      onBack?(): void
      onReturnConnect?: OnReturn
      onReturnCreateOrder?: OnReturn
    }
  }
}

/** PayPal's pages inside the app. It reports one outcome; after a return the caller closes it. */
export class PaypalWebViewPage extends Component<ScreenProps<'PaypalWebViewPage'>> {
  private webView = createRef<WebViewHandle>()
  private hasReturned = false

  /** Every way of leaving ends here: the header's button, the system's, a swipe. */
  override componentWillUnmount() {
    if (!this.hasReturned) this.props.onBack?.()
  }

  private onNavigationStateChange = ({ url }: { url: string }) => {
    if (this.hasReturned) return
    const { onReturnConnect, onReturnCreateOrder } = this.props
    const { host, path, query } = parseAddress(url)
    const byPath = { '/return_connect': onReturnConnect, '/return_create_order': onReturnCreateOrder }[path]
    if (byPath) {
      this.hasReturned = true
      this.webView.current?.stopLoading()
      byPath(query)
    } else if (this.isOwnSite(host)) {
      const onReturn = onReturnConnect ?? onReturnCreateOrder
      this.hasReturned = onReturn !== undefined
      this.webView.current?.goBack()
      onReturn?.()
    }
  }

  /**
   * Whether PayPal has led back to the app's own site. Where the back end stands in for PayPal, the visit begins on
   * that site, so only a path can end it.
   */
  private isOwnSite(host: string) {
    return (
      host === parseAddress(appConfig.universalLinkRootUrl).host && host !== parseAddress(this.props.url).host
    )
  }

  override render() {
    const title = translate('page.paypal_webview.title')
    return (
      <Page preformattedTitle={title} iconSource={iconLock}>
        <WebView
          {...WEB_VIEW_STATES}
          ref={this.webView}
          url={this.props.url}
          title={title}
          onNavigationStateChange={this.onNavigationStateChange}
        />
      </Page>
    )
  }
}
