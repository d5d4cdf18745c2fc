import { Component } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { timeHelper } from '../../i18n/timeHelper'
import { translate } from '../../i18n/translate'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Page } from '../../ui/pages/Page'
import { color, radius, space, typography } from '../../ui/theme'
import { type PaidDeal, paymentRows, timelineText } from './orderStatus'

declare module '../../navigation/routes' {
  interface RouteParams {
    PaypalOrderStatusPage: PaidDeal
  }
}

const TIME_PATTERN = 'DD-MMMM-YYYY h:mm a'

const connector = connectTo(null, { trackEventAction: { tagEvent } })

class OrderStatus extends Component<ConnectedProps<typeof connector> & ScreenProps<'PaypalOrderStatusPage'>> {
  override componentDidMount() {
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_VIEWED_ITEM_TRANSACTION)
  }

  private renderPayment() {
    const { shipping_info: shipping } = this.props.paypalOrderStatus
    return (
      <View style={styles.card}>
        <MFText role="heading" mfKey="page.paypal_order_status.info.payment" style={styles.heading} />
        {paymentRows(this.props).map(({ name, value }) => {
          const style = name === 'order_income' ? styles.strong : styles.muted
          return (
            <View key={name} style={styles.amount}>
              <MFText mfKey={`page.paypal_order_status.info.payment.${name}`} style={style} />
              <MFText preformatted={value} style={style} />
            </View>
          )
        })}
        {shipping && (
          <View style={styles.address}>
            <MFText role="heading" mfKey="page.paypal_order_status.info.address" style={styles.heading} />
            <MFText selectable preformatted={`${shipping.name}\n${shipping.address}`} style={styles.muted} />
          </View>
        )}
      </View>
    )
  }

  private renderTimeline() {
    const steps = this.props.timeline
      .map((step, place) => ({ place, time: step._created_at, text: timelineText(this.props, step) }))
      .filter(({ text }) => text)
    if (steps.length === 0) return null
    return (
      <View role="list" style={[styles.card, styles.timeline]}>
        {steps.map(({ place, time, text }, row) => (
          <View key={place} role="listitem" style={styles.step}>
            <View style={styles.track}>
              <View style={[styles.lineAbove, row > 0 && styles.drawn]} />
              <View style={[styles.dot, place === 0 && styles.currentDot]} />
              <View style={[styles.lineBelow, row < steps.length - 1 && styles.drawn]} />
            </View>
            <View style={[styles.words, row < steps.length - 1 && styles.separated]}>
              <MFText preformatted={text} style={place === 0 ? styles.strong : typography.small} />
              <MFText preformatted={timeHelper.format(time, TIME_PATTERN)} style={typography.caption} />
            </View>
          </View>
        ))}
      </View>
    )
  }

  override render() {
    return (
      <Page mfKeyTitle="page.paypal_order_status.title" style={styles.page}>
        <ScrollView
          role="region"
          aria-label={translate('page.paypal_order_status.title')}
          tabIndex={0}
          contentContainerStyle={styles.content}
        >
          <View style={styles.transaction}>
            <MFText mfKey="page.paypal_order_status.paypal_transaction_id" style={styles.muted} />
            <MFText
              selectable
              preformatted={`#${this.props.paypalOrderStatus.transaction_id}`}
              style={styles.heading}
            />
          </View>
          {this.renderPayment()}
          {this.renderTimeline()}
        </ScrollView>
      </Page>
    )
  }
}

/** What was paid, what became of it, and the steps of the deal so far. */
export const PaypalOrderStatusPage = connector(OrderStatus)

const DOT = 12

const styles = StyleSheet.create({
  page: { backgroundColor: color.ground },
  content: { gap: space.l, padding: space.l },
  transaction: { alignItems: 'center', paddingVertical: space.s },
  card: { gap: space.s, padding: space.l, borderRadius: radius.card, backgroundColor: color.surface },
  heading: { ...typography.body, fontWeight: 'bold', color: color.heading },
  muted: { ...typography.small, color: color.textMuted },
  strong: { ...typography.small, fontWeight: 'bold', color: color.heading },
  amount: { flexDirection: 'row', justifyContent: 'space-between' },
  address: {
    gap: space.s,
    marginTop: space.s,
    paddingTop: space.l,
    borderTopWidth: 1,
    borderTopColor: color.hairline,
  },
  timeline: { gap: 0, paddingVertical: space.xs },
  step: { flexDirection: 'row', gap: space.m },
  track: { alignItems: 'center' },
  lineAbove: { width: 2, height: space.l },
  lineBelow: { width: 2, flex: 1 },
  drawn: { backgroundColor: color.hairline },
  dot: { width: DOT, height: DOT, borderRadius: DOT / 2, backgroundColor: color.border },
  currentDot: { backgroundColor: color.brand, boxShadow: `0 0 0 4px ${color.brandSoft}` },
  words: { flex: 1, gap: space.xs, paddingVertical: space.m },
  separated: { borderBottomWidth: 1, borderBottomColor: color.hairline },
})
