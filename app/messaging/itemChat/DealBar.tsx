import { type ReactNode, useEffect, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { useTapShield } from '../../../device/input/useTapShield'
import { deviceInfo } from '../../../device/phone/platform'
import { useIsKeyboardShown } from '../../../device/screen/screen'
import { formatListingPrice } from '../../deal/listing/listingDialogs'
import type { ProductAndChat } from '../../deal/listing/productAndChat'
import { MFText } from '../../i18n/MFText'
import { timeHelper } from '../../i18n/timeHelper'
import { translate } from '../../i18n/translate'
import iconWaiting from '../../img/generated/ic_deal_waiting.png'
import { firstNameOf } from '../../people/names'
import { NATIVE_DRIVER } from '../../ui/animation'
import { Button } from '../../ui/buttons/Button'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { type DealPress, dealBarOf, paymentNumberOf, payoutOf } from './dealBarTable'

interface Props {
  chat: ProductAndChat
  isPurchaseFlowSupported: boolean
  isBusy: boolean
  /** The money may have moved, and the chat not know of it yet. */
  isUnanswered: boolean
  onPress(press: DealPress): void
}

const ARRIVAL_MS = 400

/** New buttons take no taps until they can be read. */
function Arriving({ children }: { children: ReactNode }) {
  const [opacity] = useState(() => new Animated.Value(0.2))
  const [hasArrived, setHasArrived] = useState(false)
  useTapShield(true)
  useEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: 1,
      duration: ARRIVAL_MS,
      useNativeDriver: NATIVE_DRIVER,
    })
    fade.start(() => setHasArrived(true))
    return fade.stop
  }, [opacity])
  return (
    <View>
      <Animated.View style={[styles.buttons, { opacity }]}>{children}</Animated.View>
      {!hasArrived && <View style={StyleSheet.absoluteFill} />}
    </View>
  )
}

function DaysLeft({ until }: { until: Date }) {
  const DAY = timeHelper.daysRemaining(until)
  return (
    <View style={styles.daysLeft}>
      <Icon source={iconWaiting} size={12} />
      <MFText
        mfKey="interface.days_left"
        // A begun day counts as one, so the number alone can be a day too many.
        mfArgs={{
          DAYS: `${DAY} ${translate('unit.day', { DAY })}`,
          TIME: timeHelper.format(until, 'D MMM HH:mm'),
        }}
        style={typography.caption}
      />
    </View>
  )
}

/** Most answers come before anybody could read that there is none. */
function useLasting(isSo: boolean) {
  const [lasts, setLasts] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLasts(isSo), isSo ? 1000 : 0)
    return () => clearTimeout(timer)
  }, [isSo])
  return isSo && lasts
}

/** Larger texts would leave the messages no room on a small phone. */
const FITTING = { maxFontSizeMultiplier: 1.3 }

/** The next steps of the deal, above the input bar. */
export function DealBar({ chat, isPurchaseFlowSupported, isBusy, isUnanswered, onPress }: Props) {
  const isTyping = useIsKeyboardShown()
  const isWaiting = useLasting(isUnanswered)
  const { product, topic, myRole } = chat
  const isParty = myRole === 'buyer' || myRole === 'seller'
  if (!isParty || !isPurchaseFlowSupported) {
    // Swindlers bring people into the chat of another deal, to show them its payment. Others hand the item over for a
    // friend, or fetch it.
    const guestKey = `interface.chat.guest_${topic?.sold ? 'of' : 'without'}_deal` as const
    const mfKey = isParty ? 'page.product_details.label.purchase_not_supported' : guestKey
    return !product ? null : (
      <View style={styles.bar}>
        <MFText {...FITTING} mfKey={mfKey} style={styles.info} />
      </View>
    )
  }

  const { lead, info, waiting, buttons } = dealBarOf(chat, deviceInfo.isSmallScreen)
  // The catalogue's lines for the buyer and the question for a rating speak of buttons that are hidden while somebody types,
  // and would seem to mean the one that sends.
  const asksForRating = buttons.some(({ press }) => press === 'rateHappy')
  const speaksOfButtons = (myRole === 'buyer' || asksForRating) && info?.startsWith('view.chat_action')
  const shown = isTyping && speaksOfButtons ? undefined : (waiting ?? info)
  const price = formatListingPrice(product, topic?.counterValue ?? 0)
  const payout = payoutOf(chat)
  const mfArgs = {
    BUYER_FIRST_NAME: firstNameOf(chat.productBuyer),
    OWNER_FIRST_NAME: firstNameOf(chat.productOwner),
    NAME: firstNameOf(chat.them),
    FORMATTED_PRICE: price,
    PRICE: price,
    HAS_PAYPAL_ORDER: String(Boolean(topic?.has_paypal_order)),
    NUMBER: paymentNumberOf(chat),
    IS_SHIPPING: String(chat.topicIsShipping),
    DAY: topic?.sold_at && timeHelper.format(topic.sold_at, 'D MMM'),
    TIME: payout && timeHelper.format(payout, 'D MMM HH:mm'),
    EDITED: product?.edited_at && timeHelper.format(product.edited_at, 'D MMM HH:mm'),
  }
  const words = translate(isWaiting ? 'interface.deal.unanswered' : shown, mfArgs)
  const line = [!isWaiting && translate(lead, mfArgs), words].filter(Boolean).join(' · ')
  const settlement = topic?.auto_settlement_date
  const deadline = !isTyping && settlement && settlement.getTime() > Date.now() ? settlement : null
  // Beside the keyboard there is no room for them, and fingers that type slip.
  const hasButtons = !isTyping && buttons.length > 0
  if (!line && !deadline && !hasButtons) return null

  return (
    <View role="group" aria-label={translate('interface.deal')} style={styles.bar}>
      {(line !== '' || deadline) && (
        <View aria-live="polite" style={styles.line}>
          {line !== '' && (
            <MFText {...FITTING} preformatted={line} style={[styles.info, waiting && styles.waiting]} />
          )}
          {deadline && <DaysLeft until={deadline} />}
        </View>
      )}
      {hasButtons && (
        <Arriving key={`${chat.derivedTopicState} ${price}`}>
          {buttons.map(({ mfKey, press, isMain }) => (
            <Button
              key={press}
              {...FITTING}
              kind={isMain ? 'primary' : 'secondary'}
              mfKey={mfKey}
              mfArgs={mfArgs}
              disabled={isBusy || isWaiting || chat.productIsOptimisitic || chat.topicIsOptimistic}
              style={[styles.button, buttons.length < 3 && styles.even]}
              textStyle={buttons.length > 2 && styles.tight}
              onPress={() => onPress(press)}
            />
          ))}
        </Arriving>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    gap: space.s,
    paddingHorizontal: space.m,
    paddingTop: space.m,
    paddingBottom: space.xs,
  },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
  },
  info: { ...typography.small, flexShrink: 1, color: color.heading, fontWeight: 'bold', textAlign: 'center' },
  waiting: { color: color.textMuted, fontWeight: 'normal' },
  daysLeft: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.s,
    paddingVertical: 2,
    borderRadius: radius.chip,
    backgroundColor: color.ground,
  },
  // The buttons stand one below the other where enlarged texts need it, and no word is broken.
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  button: { flexGrow: 1, flexShrink: 1, minHeight: TOUCH_TARGET, paddingHorizontal: space.s },
  even: { minWidth: '45%' },
  tight: { fontSize: typography.small.fontSize, lineHeight: typography.small.lineHeight },
})
