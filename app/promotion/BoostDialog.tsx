import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { BOOST_FAR_AWAY, BOOST_NEARBY } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import type { TypedId } from '../../contract/values'
import { ChatProductInfoView } from '../deal/listing/ChatProductInfoView'
import { MFText } from '../i18n/MFText'
import { formatPriceWithLocalizationAware } from '../i18n/numbers'
import { timeHelper } from '../i18n/timeHelper'
import { translate } from '../i18n/translate'
import { type ConnectedProps, connectTo } from '../store/connect'
import { eventBus } from '../store/eventBus'
import { Button } from '../ui/buttons/Button'
import { DialogCard, showSheet } from '../ui/dialogs/DialogCard'
import { DIALOG_TITLE_ID, TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { SelectionIcon } from '../ui/forms/SelectionIcon'
import { TLNRepeatableImage } from '../ui/pictures/TLNRepeatableImage'
import { LoadingOverlay } from '../ui/states/LoadingOverlay'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'
import { whileBusy } from '../ui/whileBusy'
import { boostProduct, showBoostPlanDetails } from './boostPurchase'
import { BOOST_DIALOG_DECLINED } from './boostReminder'

type Plan = RecordOf<'product_promotion_plan'>

interface OwnProps {
  productTypedId: TypedId<'product'>
  plans: Plan[]
}

const SECTIONS = [
  [BOOST_NEARBY, 'view.productPromotionPlanList.section0.header.title'],
  [BOOST_FAR_AWAY, 'view.productPromotionPlanList.section1.header.title'],
] as const

function PlanRow({ plan, isSelected, onPress }: { plan: Plan; isSelected: boolean; onPress(): void }) {
  const price = { price: plan.price, currencyCode: plan.currency, keepDecimalPlaces: true }
  return (
    <Touchable
      hasText
      role="radio"
      aria-checked={isSelected}
      feedback="highlight"
      style={[styles.plan, isSelected && styles.selected]}
      onPress={onPress}
    >
      <SelectionIcon selected={isSelected} style={styles.tick} />
      <MFText
        mfKey="view.productPromotionPlanList.item.name"
        mfArgs={{ DAY: plan.days }}
        style={styles.strong}
      />
      <MFText
        mfKey="interface.boost.until"
        mfArgs={{ DATE: timeHelper.getProductPromotionPlanEndsString(plan.days) }}
        style={styles.until}
      />
      <MFText preformatted={formatPriceWithLocalizationAware(price)} style={styles.strong} />
    </Touchable>
  )
}

const connector = connectTo(null, {
  productPromotionAction: { boostProduct, showBoostPlanDetails },
})

class Sheet extends Component<
  OwnProps & ConnectedProps<typeof connector>,
  { selected?: Plan; isBusy: boolean }
> {
  override state = { selected: this.props.plans[0], isBusy: false }
  private isShown = true

  override componentWillUnmount() {
    this.isShown = false
  }

  private buy = (planTypedId: TypedId<'product_promotion_plan'>) =>
    whileBusy(this, 'isBusy', async () => {
      const { productTypedId, productPromotionAction } = this.props
      const promotionTypedId = await productPromotionAction.boostProduct({ productTypedId, planTypedId })
      if (!this.isShown) return
      await TolvaneDialog.dismiss()
      productPromotionAction.showBoostPlanDetails(promotionTypedId)
    })

  private renderSection = ([type, mfKey]: (typeof SECTIONS)[number]) => {
    const plans = this.props.plans.filter((plan) => plan.type === type)
    if (plans.length === 0) return null
    return (
      <View key={type} role="radiogroup" aria-label={translate(mfKey)} style={styles.section}>
        <MFText mfKey={mfKey} style={styles.sectionTitle} />
        {plans.map((plan) => (
          <PlanRow
            key={plan.id}
            plan={plan}
            isSelected={plan === this.state.selected}
            onPress={() => this.setState({ selected: plan })}
          />
        ))}
      </View>
    )
  }

  private renderBuyButton() {
    const { selected } = this.state
    return (
      <Button
        noGlow={false}
        mfKey="view.boost_product.boost_now"
        disabled={!selected}
        onPress={() => selected && this.buy(selected.id)}
      />
    )
  }

  override render() {
    return (
      <View style={styles.sheet}>
        <DialogCard
          kind="sheet"
          contentStyle={styles.content}
          footer={this.renderBuyButton()}
          onClose={TolvaneDialog.cancel}
        >
          <TLNRepeatableImage source={{ uri: 'product_promotion_confetti' }}>
            <View style={styles.head}>
              <MFText
                id={DIALOG_TITLE_ID}
                role="heading"
                mfKey="view.boost_product.title"
                style={styles.title}
              />
              <MFText mfKey="view.boost_product.subtitle" style={styles.subtitle} />
            </View>
          </TLNRepeatableImage>
          <ChatProductInfoView productTypedId={this.props.productTypedId} style={styles.listing} />
          {SECTIONS.map(this.renderSection)}
        </DialogCard>
        {this.state.isBusy && <LoadingOverlay />}
      </View>
    )
  }
}

const BoostDialog = connector(Sheet)

/** Returns whether it is shown. */
export const showBoostDialog = (props: OwnProps) =>
  showSheet({
    renderDialog: () => <BoostDialog {...props} />,
    onCancel: () => eventBus.emit(BOOST_DIALOG_DECLINED, props.productTypedId),
  })

const styles = StyleSheet.create({
  sheet: {
    flexShrink: 1,
    overflow: 'hidden',
    borderTopLeftRadius: radius.chip,
    borderTopRightRadius: radius.chip,
  },
  content: { gap: space.l, padding: 0, paddingTop: 0 },
  // The veil keeps the words readable over the confetti.
  head: {
    alignItems: 'center',
    gap: space.xs,
    paddingVertical: space.xl,
    paddingHorizontal: 48,
    backgroundColor: 'rgba(255, 250, 244, 0.82)',
  },
  title: { ...typography.title, textAlign: 'center' },
  subtitle: { ...typography.small, textAlign: 'center' },
  listing: { marginHorizontal: space.l },
  section: { gap: space.s, paddingHorizontal: space.l },
  sectionTitle: { ...typography.small, fontWeight: 'bold', color: color.textMuted },
  plan: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 48,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderWidth: 1,
    borderColor: color.hairline,
    borderRadius: radius.card,
  },
  selected: { borderColor: color.brand, backgroundColor: color.brandSoft },
  tick: { width: 22, height: 22 },
  strong: { ...typography.body, fontWeight: 'bold', color: color.heading },
  until: { ...typography.caption, flex: 1 },
})
