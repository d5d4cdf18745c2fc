import { useImperativeHandle, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { WebView as NativeWebView } from 'react-native-webview'
import { isWebAddress } from '../core/address'
import type * as Declared from './webView'

const covering = (content: React.ReactNode) => <View style={styles.cover}>{content}</View>

export const WebView: typeof Declared.WebView = (props) => {
  const { url, title, renderLoading, renderError, onNavigationStateChange, ref } = props
  const view = useRef<NativeWebView>(null)
  useImperativeHandle(ref, () => ({
    stopLoading: () => view.current?.stopLoading(),
    goBack: () => view.current?.goBack(),
  }))
  if (!isWebAddress(url)) return renderError()
  return (
    <NativeWebView
      ref={view}
      source={{ uri: url }}
      accessibilityLabel={title}
      // Whatever is not on this list would be handed to other apps without asking the check below.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={(request) => isWebAddress(request.url)}
      startInLoadingState
      renderLoading={() => covering(renderLoading())}
      renderError={() => covering(renderError())}
      onNavigationStateChange={onNavigationStateChange}
    />
  )
}

const styles = StyleSheet.create({ cover: { position: 'absolute', inset: 0, backgroundColor: '#FFFFFF' } })
