import { useImperativeHandle, useRef, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { isWebAddress } from '../core/address'
import { settings } from '../core/settings'
import { fontFamily } from '../screen/fonts'
import { openUrl } from './openUrl'
import type * as Declared from './webView'

const SANDBOX = 'allow-same-origin allow-forms allow-popups allow-popups-to-escape-sandbox'

function originOf(url: string) {
  try {
    return isWebAddress(url) ? new URL(url).origin : null
  } catch {
    return null
  }
}

export const WebView: typeof Declared.WebView = (props) => {
  const { url, title = url, renderLoading, renderError, onNavigationStateChange, ref } = props
  const frame = useRef<HTMLIFrameElement>(null)
  const [loadedUrl, setLoadedUrl] = useState<string>()
  /** The browser lets the app into a frame only while that shows a page of the same origin. */
  const ownPage = () => frame.current?.contentDocument?.defaultView

  useImperativeHandle(ref, () => ({
    stopLoading: () => ownPage()?.stop(),
    goBack: () => ownPage()?.history.back(),
  }))

  function onLoad() {
    setLoadedUrl(url)
    const page = ownPage()
    if (page) onNavigationStateChange?.({ url: page.location.href, loading: false })
  }

  const origin = originOf(url)
  if (!origin) return renderError()
  return (
    <View style={styles.fill}>
      <View style={styles.fill}>
        <iframe
          key={url}
          ref={frame}
          src={url}
          title={title}
          // With scripts, a page of the own origin could reach the session.
          sandbox={origin === location.origin ? SANDBOX : `${SANDBOX} allow-scripts`}
          referrerPolicy="no-referrer"
          style={{ flex: 1, border: 0 }}
          onLoad={onLoad}
        />
        {loadedUrl !== url && <View style={styles.cover}>{renderLoading()}</View>}
      </View>
      {/* Many sites refuse to be framed, and the browser does not tell. */}
      <Pressable role="button" style={styles.outside} onPress={() => openUrl(url)}>
        <Text style={styles.outsideText}>{settings().text('device.open_outside')}</Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  cover: { position: 'absolute', inset: 0, backgroundColor: '#FFFFFF' },
  outside: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderTopWidth: 1,
    borderTopColor: '#E8E8EA',
    backgroundColor: '#F6F6F7',
    outlineOffset: -2,
  },
  outsideText: { fontFamily, fontSize: 14, fontWeight: 'bold', color: '#C9302F' },
})
