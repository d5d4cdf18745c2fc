import type { ReactElement, ReactNode, Ref } from 'react'

export interface WebViewHandle {
  stopLoading(): void
  goBack(): void
}

export interface WebViewProps {
  /** Anything but http and https shows the error view. */
  url: string
  /** What the page is called for assistive technology. */
  title?: string
  renderLoading(): ReactElement
  renderError(): ReactElement
  /** In the browser only for pages of the app's own origin. */
  onNavigationStateChange?(state: { url: string; loading: boolean }): void
  ref?: Ref<WebViewHandle>
}

/** A web page that fills its parent and has no access to the app. */
export function WebView(props: WebViewProps): ReactNode
