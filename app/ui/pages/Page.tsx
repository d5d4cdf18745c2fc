import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { SafeArea, useInsets } from '../../../device/screen/screen'
import { color, space, TOUCH_TARGET } from '../theme'
import { BackButtonBlock } from './BackButtonBlock'
import { LeaveButton } from './NavBarButton'
import { NavBarTitleView, type TitleProps } from './NavBarTitleView'
import { navBarMetrics } from './navBarMetrics'
import { UnseenHeading } from './ScreenHeading'

interface Props extends TitleProps {
  /** The way out of the screen unless something else is given; null leaves the slot empty. */
  left?: ReactNode
  /** Takes the place of the title, which is then only read out, and all the room between the sides. */
  center?: ReactNode
  right?: ReactNode
  /** Runs in place of going back, whether by the usual left button or by the phone's or the browser's own. */
  onLeave?(): void
  headerStyle?: StyleProp<ViewStyle>
  /** The style of the body. */
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** A screen's frame: the navigation bar with its three slots, and the body below it, clear of the system's bars. */
export function Page({ left, center, right, onLeave, headerStyle, style, children, ...title }: Props) {
  const titleRoom = deviceInfo.select({ ios: styles.centredTitle, android: styles.leadingTitle })
  return (
    <View style={styles.page}>
      {center && (
        <UnseenHeading
          mfKey={title.mfKeyTitle}
          mfArgs={title.mfArgsTitle}
          preformatted={title.preformattedTitle}
        />
      )}
      <View style={[styles.header, { paddingTop: useInsets().top }, headerStyle]}>
        <View style={[styles.bar, { minHeight: navBarMetrics.navigationBarHeight }]}>
          <View style={[styles.slot, !center && styles.besideTitle]}>
            {left === undefined ? <LeaveButton tintColor={title.titleColor} onPress={onLeave} /> : left}
          </View>
          <View style={[styles.slot, styles.center, !center && titleRoom]}>
            {center ?? <NavBarTitleView {...title} />}
          </View>
          <View style={[styles.slot, styles.right, deviceInfo.isIOS && styles.besideTitle]}>{right}</View>
        </View>
      </View>
      {onLeave && <BackButtonBlock onPress={onLeave} />}
      <SafeArea mode="bottomOnly" style={[styles.body, style]}>
        {children}
      </SafeArea>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: color.surface },
  header: { zIndex: 1, backgroundColor: color.surface, boxShadow: '0 2px 4px rgba(0, 0, 0, 0.1)' },
  bar: { flexDirection: 'row', flexWrap: 'wrap', alignContent: 'stretch', paddingHorizontal: space.xs },
  slot: { flexDirection: 'row', alignItems: 'center' },
  besideTitle: { minWidth: TOUCH_TARGET },
  center: { flexGrow: 1, flexBasis: 80 },
  right: { justifyContent: 'flex-end', marginLeft: 'auto' },
  leadingTitle: { paddingLeft: space.xl },
  centredTitle: { paddingHorizontal: space.xs },
  body: { flex: 1 },
})
