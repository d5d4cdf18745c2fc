import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import { SafeArea, setStatusBar } from '../../../device/screen/screen'
import type { MessageKey } from '../../i18n/translate'
import backIcon from '../../img/generated/ic_nps_back.png'
import closeIcon from '../../img/generated/icon_close.png'
import { IconButton } from '../../ui/buttons/IconButton'
import { ScreenHeading, UnseenHeading } from '../../ui/pages/ScreenHeading'
import { color, space, TOUCH_TARGET, typography } from '../../ui/theme'

const BAR_HEIGHT = 60
const CONTROLS_HEIGHT = 150

let shownPages = 0

/** These pages lie over each other, and the status bar returns only with the last. */
function useHiddenStatusBar() {
  useEffect(() => {
    shownPages++
    setStatusBar({ style: 'light', hidden: true })
    return () => {
      if (--shownPages === 0) setStatusBar({ style: 'dark', hidden: false })
    }
  }, [])
}

interface Props extends ViewProps {
  wayOut: 'close' | 'back'
  onLeave(): void
  mfKeyTitle?: MessageKey
  /** Fills a square as wide as the page; on a low screen the square gives way to the controls. */
  picture: ReactNode
  /** Lies over the whole page. */
  cover?: ReactNode
}

/** The black frame of the camera and its previews: a bar, the picture, and the controls below it. */
export function CameraPage({ wayOut, onLeave, mfKeyTitle, picture, cover, children, ...view }: Props) {
  useHiddenStatusBar()
  return (
    <SafeArea {...view} style={styles.page}>
      <View style={styles.bar}>
        <IconButton
          source={wayOut === 'close' ? closeIcon : backIcon}
          mfKeyLabel={wayOut === 'close' ? 'verb.close' : 'interface.back'}
          iconSize={24}
          tintColor={color.onBrand}
          onPress={() => onLeave()}
        />
        {mfKeyTitle ? (
          <ScreenHeading mfKey={mfKeyTitle} style={styles.title} />
        ) : (
          <UnseenHeading mfKey="interface.camera" />
        )}
      </View>
      <View style={styles.stage}>
        <View style={styles.square}>{picture}</View>
      </View>
      <View style={styles.controls}>{children}</View>
      {cover}
    </SafeArea>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: 'black' },
  bar: { height: BAR_HEIGHT, flexDirection: 'row', alignItems: 'center', paddingHorizontal: space.s },
  title: {
    ...typography.title,
    flex: 1,
    marginRight: TOUCH_TARGET,
    color: color.onBrand,
    textAlign: 'center',
  },
  stage: { width: '100%', aspectRatio: 1, flexShrink: 1, alignItems: 'center' },
  square: { height: '100%', aspectRatio: 1, overflow: 'hidden' },
  controls: { flexGrow: 1, minHeight: CONTROLS_HEIGHT },
})
