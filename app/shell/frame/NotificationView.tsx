import { Component, useEffect, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import type { Subscription } from '../../../device/core/emitter'
import {
  chatOf,
  type NotificationData,
  type PushMessage,
  TolvanePushNotificationModule,
} from '../../../device/notifications/push'
import { useInsets } from '../../../device/screen/screen'
import { MFText } from '../../i18n/MFText'
import closeIcon from '../../img/generated/btn_close_notification.png'
import { NATIVE_DRIVER } from '../../ui/animation'
import { IconButton } from '../../ui/buttons/IconButton'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Touchable } from '../../ui/Touchable'
import { color, radius, shadow, space, typography } from '../../ui/theme'

const SLIDE_MS = 500
const STAY_MS = 3000
const FADE_MS = 500
const HIDDEN_OFFSET = -100

interface Banner {
  id: number
  message: string
  data: NotificationData
}

interface Props {
  onPress(data: NotificationData): void
}

interface State {
  settled?: Banner
  /** The first one is sliding in over the settled one. */
  arriving: Banner[]
}

/** Shows the chat messages that arrive while the app is in front, where the system does not. */
export class NotificationView extends Component<Props, State> {
  override state: State = { arriving: [] }
  private subscription?: Subscription
  private lastId = 0

  override componentDidMount() {
    this.subscription = TolvanePushNotificationModule.addListener('notification', this.onNotification)
  }

  override componentWillUnmount() {
    this.subscription?.remove()
  }

  private onNotification = ({ alert, data }: PushMessage) => {
    const message = String(data.tolvane_message_ios || alert)
    if (!data.tolvane_notification_type || !chatOf(data) || !message) return
    const banner = { id: ++this.lastId, message, data }
    this.setState(({ arriving }) => ({ arriving: [...arriving, banner] }))
  }

  private onSettled = () => this.setState(({ arriving: [settled, ...arriving] }) => ({ settled, arriving }))

  private onGone = (banner: Banner) =>
    this.setState(({ settled, arriving }) => ({
      settled: settled === banner ? undefined : settled,
      arriving: arriving.filter((other) => other !== banner),
    }))

  private onPress = (banner: Banner) => {
    this.onGone(banner)
    this.props.onPress(banner.data)
  }

  override render() {
    const { settled, arriving } = this.state
    const events = { onSettled: this.onSettled, onGone: this.onGone, onPress: this.onPress }
    return [settled, arriving[0]].map(
      (banner) => banner && <NotificationItem key={banner.id} banner={banner} {...events} />,
    )
  }
}

interface ItemProps {
  banner: Banner
  onSettled(): void
  onGone(banner: Banner): void
  onPress(banner: Banner): void
}

function NotificationItem({ banner, onSettled, onGone, onPress }: ItemProps) {
  const [offset] = useState(() => new Animated.Value(HIDDEN_OFFSET))
  const [opacity] = useState(() => new Animated.Value(0))
  useEffect(() => {
    const glide = (value: Animated.Value, toValue: number, duration: number, delay = 0) =>
      Animated.timing(value, { toValue, duration, delay, useNativeDriver: NATIVE_DRIVER })
    const slide = Animated.parallel([glide(offset, 0, SLIDE_MS), glide(opacity, 1, SLIDE_MS)])
    const fade = glide(opacity, 0, FADE_MS, STAY_MS)
    slide.start(({ finished }) => {
      if (!finished) return
      onSettled()
      fade.start(() => onGone(banner))
    })
    return () => {
      slide.stop()
      fade.stop()
    }
  }, [banner, offset, opacity, onSettled, onGone])

  const top = Math.max(useInsets().top, 20)
  const picture = banner.data.sender_image_url
  return (
    <Animated.View
      role="alert"
      style={[styles.banner, { top, opacity, transform: [{ translateY: offset }] }]}
    >
      <Touchable hasText style={styles.content} onPress={() => onPress(banner)}>
        {typeof picture === 'string' && (
          <CustomImage isLocalImage source={{ uri: picture }} style={styles.picture} />
        )}
        <View style={styles.texts}>
          <MFText mfKey="noun.tolvane" style={styles.title} />
          <MFText preformatted={banner.message} numberOfLines={2} style={styles.message} />
        </View>
      </Touchable>
      <IconButton source={closeIcon} mfKeyLabel="verb.close" onPress={() => onGone(banner)} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  banner: {
    position: 'absolute',
    left: space.s,
    right: space.s,
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: radius.card,
    backgroundColor: 'rgba(255, 255, 255, 0.95)',
    ...shadow,
  },
  content: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, padding: space.m },
  picture: { width: 36, height: 36, borderRadius: 18, overflow: 'hidden' },
  texts: { flex: 1 },
  title: { ...typography.caption, color: color.brandText, fontWeight: 'bold' },
  message: { ...typography.caption, color: color.heading },
})
