import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../contract/values'
import { getProductPromotionType, TYPE_PROMOTE_FAR_AWAY } from '../data/records/productStatus'
import { ChatProductInfoView } from '../deal/listing/ChatProductInfoView'
import { MFText } from '../i18n/MFText'
import { timeHelper } from '../i18n/timeHelper'
import type { MessageKey } from '../i18n/translate'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getEntity } from '../store/entities/entitySelectors'
import { Page } from '../ui/pages/Page'
import { color, radius, space, typography } from '../ui/theme'
import { Countdown } from './Countdown'

declare module '../navigation/routes' {
  interface RouteParams {
    BoostPlanDetailsPage: { productPromotionTypedId: TypedId<'product_promotion'> }
  }
}

const connector = connectTo((state, { productPromotionTypedId }: ScreenProps<'BoostPlanDetailsPage'>) => {
  const promotion = getEntity(state, 'product_promotion', productPromotionTypedId)
  return { promotion, plan: getEntity(state, 'product_promotion_plan', promotion?.plan.id) }
})

function Row({ mfKey, children }: { mfKey: MessageKey; children: ReactNode }) {
  return (
    <View style={styles.row}>
      <MFText mfKey={mfKey} style={styles.label} />
      <View style={styles.values}>{children}</View>
    </View>
  )
}

function Details({ promotion, plan }: ConnectedProps<typeof connector>) {
  return (
    <Page mfKeyTitle="page.boost_plan_details.title" style={styles.page}>
      {promotion && (
        <>
          <ChatProductInfoView productTypedId={promotion.product.id} />
          <MFText role="heading" mfKey="page.boost_plan_details.title.details" style={styles.heading} />
          <View style={styles.card}>
            <Row mfKey="term.plan">
              {plan && (
                <MFText
                  mfKey="page.boost_plan_details.plan.details"
                  mfArgs={{
                    DAYS: plan.days,
                    TYPE: getProductPromotionType(promotion) === TYPE_PROMOTE_FAR_AWAY ? 'far' : 'near',
                  }}
                  style={styles.value}
                />
              )}
            </Row>
            <Row mfKey="term.remaining">
              <Countdown role="timer" until={promotion.expiry_date} style={styles.value} />
              <MFText
                mfKey="interface.boost.until"
                mfArgs={{ DATE: timeHelper.getProductPromotionEndsString(promotion.expiry_date) }}
                style={typography.caption}
              />
            </Row>
          </View>
        </>
      )}
    </Page>
  )
}

export const BoostPlanDetailsPage = connector(Details)

const styles = StyleSheet.create({
  page: { padding: space.l, backgroundColor: color.ground },
  heading: { ...typography.caption, fontWeight: 'bold', marginTop: space.xl, marginBottom: space.s },
  card: { gap: 1, overflow: 'hidden', borderRadius: radius.card, backgroundColor: color.hairline },
  row: { flexDirection: 'row', gap: space.l, padding: space.l, backgroundColor: color.surface },
  label: { ...typography.small, color: color.textMuted },
  values: { flex: 1, alignItems: 'flex-end' },
  value: { ...typography.small, fontWeight: 'bold', color: color.heading, textAlign: 'right' },
})
