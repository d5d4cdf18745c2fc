import { type ComponentProps, useLayoutEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { deviceInfo } from '../../../device/phone/platform'
import { setStatusBar } from '../../../device/screen/screen'
import { shopNameOf } from '../../people/names'
import { LiveActiveTime } from '../../people/presence/LiveActiveTime'
import { Page } from '../../ui/pages/Page'
import { ScreenHeading } from '../../ui/pages/ScreenHeading'
import { space, TOUCH_TARGET } from '../../ui/theme'
import { isDark, type ShopColors } from './shopColors'

const ONE_DAY_IN_SECONDS = 86_400

interface TitleProps {
  user: RecordOf<'tolvane_user'>
  isMe: boolean
  tone: string
}

/** The shop's name, and when its keeper was last active if that was today. */
function ProfileNavBarTitleView({ user, isMe, tone }: TitleProps) {
  const look = { color: tone, textAlign: deviceInfo.isIOS ? 'center' : 'left' } as const
  return (
    <>
      <ScreenHeading
        allowFontScaling={false}
        preformatted={shopNameOf(user)}
        numberOfLines={1}
        style={[styles.name, look]}
      />
      {!isMe && (
        <LiveActiveTime
          key={user.id}
          tolvaneUserTypedId={user.id}
          maxSeconds={ONE_DAY_IN_SECONDS}
          style={[styles.presence, look]}
        />
      )}
    </>
  )
}

interface Props extends Pick<ComponentProps<typeof Page>, 'left' | 'right' | 'children'> {
  user: RecordOf<'tolvane_user'> | null
  isMe: boolean
  colors: ShopColors
  isScreenActive: boolean
  /** One more button stands at the right than at the left. */
  leansLeft?: boolean
}

/** A page under a shop's own navigation bar. */
export function ShopPage({ user, isMe, colors, isScreenActive, leansLeft, ...page }: Props) {
  const { navigation_bar: backgroundColor, navigation_bar_text: tone } = colors
  const needsLightClock = isScreenActive && isDark(backgroundColor)
  useLayoutEffect(() => {
    if (!needsLightClock) return
    setStatusBar({ style: 'light', hidden: false })
    return () => setStatusBar({ style: 'dark', hidden: false })
  }, [needsLightClock])

  const inset = deviceInfo.isIOS ? leansLeft && styles.centring : styles.leading
  return (
    <Page
      {...page}
      titleColor={tone}
      headerStyle={{ backgroundColor }}
      center={
        <View style={[styles.room, inset]}>
          {user && <ProfileNavBarTitleView user={user} isMe={isMe} tone={tone} />}
        </View>
      }
    />
  )
}

const styles = StyleSheet.create({
  room: { flex: 1 },
  leading: { paddingLeft: space.xl },
  centring: { paddingLeft: TOUCH_TARGET },
  name: { fontSize: 20, lineHeight: 24, fontWeight: 'bold' },
  presence: { fontSize: 12, lineHeight: 14 },
})
