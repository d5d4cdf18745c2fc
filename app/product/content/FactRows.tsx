import { PureComponent, type ReactNode } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { distanceText, shownPlaceOf } from '../../deal/listing/distanceText'
import { MFText } from '../../i18n/MFText'
import { formatWithDecimalAndSections } from '../../i18n/numbers'
import iconDescription from '../../img/generated/ic_item_description.png'
import iconDetails from '../../img/generated/ic_item_details.png'
import iconDistance from '../../img/generated/ic_item_distance.png'
import iconInterest from '../../img/generated/ic_item_interest.png'
import iconSeen from '../../img/generated/ic_item_seen.png'
import iconTeam from '../../img/generated/ic_item_team.png'
import iconArrow from '../../img/generated/icon_chevron_right.png'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getProductTypedIdToGroupToTolvaneUserTypedId } from '../../store/entities/entitySelectors'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { detailAction } from '../detailAction'
import { ProductMapView } from '../map/ProductMapView'
import { totalViews } from '../viewCounts/viewRanges'
import { CopyableText } from './CopyableText'
import { categoryFields } from './categoryFields'
import type { DetailProps } from './detailProps'
import { ItemInfoRow } from './ItemInfoRow'
import { ItemLikesRow } from './ItemLikesRow'

const SHORT_ICON = 16
/** As large as the heart, below which an owner's button stands. */
const BUTTON_ICON = 20
const MAP_SPAN = { latitudeDelta: 0.008, longitudeDelta: 0.03 }

const connector = connectTo(
  (state, { product }: DetailProps) => {
    const teams = Object.values(getProductTypedIdToGroupToTolvaneUserTypedId(state, product.id))
    return {
      teamMemberCount: new Set(teams.flatMap((members) => members.toArray())).size,
      lastKnownGeolocation: getLastKnownGeolocation(state),
      locationPermissionGranted: state.permission.location === 'PERMISSION_GRANTED',
      distanceUnit: state.app.distanceUnit,
    }
  },
  { detailAction },
)

/** One of the short facts that share a line. */
function ShortFact({
  icon,
  isYielding,
  onPress,
  children,
}: {
  icon: ImageSourcePropType
  /** Beside a long fact, its text breaks into two lines rather than moving to a line of its own. */
  isYielding?: boolean
  onPress?(): void
  children: ReactNode
}) {
  const fact = (
    <>
      <Icon source={icon} size={onPress ? BUTTON_ICON : SHORT_ICON} />
      {children}
    </>
  )
  if (!onPress) return <View style={[styles.shortFact, isYielding && styles.yielding]}>{fact}</View>
  return (
    <Touchable
      hasText
      feedback="highlight"
      style={[styles.shortFact, styles.shortButton]}
      onPress={() => onPress()}
    >
      {fact}
      <Icon source={iconArrow} size={SHORT_ICON} />
    </Touchable>
  )
}

class Facts extends PureComponent<DetailProps & ConnectedProps<typeof connector>> {
  override state = { showRenderMap: false }
  private settling?: { cancel(): void }

  override componentDidMount() {
    this.settling = runAfterInteractions(() => this.setState({ showRenderMap: true }))
  }

  override componentWillUnmount() {
    this.settling?.cancel()
  }

  private get onEdit() {
    return this.props.canEditProduct ? this.props.gotoEditProductPage : undefined
  }

  private get tellsOfChats() {
    return this.props.isMyProduct && this.props.product.topic_count > 0
  }

  private renderDescription() {
    const { description } = this.props.product
    if (!description) return null
    return (
      <ItemInfoRow iconSource={iconDescription}>
        <CopyableText preformatted={description} style={typography.small} onPress={this.onEdit} />
      </ItemInfoRow>
    )
  }

  private renderCategoryFields() {
    const fields = categoryFields(this.props.product)
    if (fields.length === 0) return null
    return (
      <ItemInfoRow iconSource={iconDetails}>
        <View style={styles.fields}>
          {fields.map(({ label, value }) => (
            <View key={label + value} style={styles.field}>
              <MFText preformatted={label} style={styles.fieldLabel} />
              <CopyableText
                preformatted={value}
                containerStyle={styles.fieldValue}
                style={styles.valueText}
                onPress={this.onEdit}
              />
            </View>
          ))}
        </View>
      </ItemInfoRow>
    )
  }

  private renderTeam() {
    const { teamMemberCount: COUNT, onPressTeamMembers } = this.props
    if (COUNT === 0) return null
    return (
      <ItemInfoRow iconSource={iconTeam} onLinePress={onPressTeamMembers}>
        <MFText
          mfKey="page.product_details.label.team_with_count"
          mfArgs={{ COUNT }}
          style={typography.small}
        />
      </ItemInfoRow>
    )
  }

  private renderInterest() {
    const { product, isMyProduct, detailAction } = this.props
    const COUNT = product.interest_unchat_count
    if (!isMyProduct || !COUNT) return null
    return (
      <ItemInfoRow
        iconSource={iconInterest}
        accessory={<MFText mfKey="page.product_details.button.start_chat" style={styles.startChat} />}
        onLinePress={() => detailAction.onPressProductInterest({ productTypedId: product.id })}
      >
        <MFText
          mfKey="page.product_details.label.interest_with_count"
          mfArgs={{ COUNT }}
          style={typography.small}
        />
      </ItemInfoRow>
    )
  }

  private renderViewCounts() {
    const { product, isMyProduct, isProductShutdown, detailAction } = this.props
    if (isProductShutdown && !isMyProduct) return null
    const NUM = totalViews(product)
    return (
      <ShortFact
        icon={iconSeen}
        onPress={isMyProduct ? () => detailAction.openViewCounts(product.id) : undefined}
      >
        <View style={styles.shortTexts}>
          <MFText
            mfKey="page.product_details.label.glance_views"
            mfArgs={{ NUM, FORMATTED_VIEW_COUNT: formatWithDecimalAndSections(NUM, 0, 3) }}
            style={styles.shortText}
          />
          {this.tellsOfChats && (
            <MFText
              mfKey="page.product_details.label.topic_count"
              mfArgs={{ NUM: product.topic_count }}
              style={styles.shortText}
            />
          )}
        </View>
      </ShortFact>
    )
  }

  private renderDistance() {
    const { product, isMyProduct, locationPermissionGranted, lastKnownGeolocation, distanceUnit } = this.props
    const isKnown = locationPermissionGranted && !isMyProduct
    const distance = isKnown && distanceText(lastKnownGeolocation, product, distanceUnit)
    if (!distance) return null
    return (
      <ShortFact icon={iconDistance} isYielding={this.tellsOfChats}>
        <MFText preformatted={distance} style={styles.shortText} />
      </ShortFact>
    )
  }

  private renderMap() {
    const { product, lastKnownGeolocation: me, detailAction } = this.props
    const place = shownPlaceOf(product)
    if (!me || !place) return null
    const { latitude, longitude } = place
    const amOnIt =
      Math.abs(me.lat - latitude) < MAP_SPAN.latitudeDelta / 2 &&
      Math.abs(me.lng - longitude) < MAP_SPAN.longitudeDelta / 2
    return (
      <Touchable
        mfKeyLabel="interface.open_map"
        style={styles.map}
        onPress={() => detailAction.openMap(place)}
      >
        {this.state.showRenderMap && (
          <ProductMapView
            liteMode
            region={{ latitude, longitude, ...MAP_SPAN }}
            showDisclaimer={amOnIt}
            style={StyleSheet.absoluteFill}
          />
        )}
      </Touchable>
    )
  }

  override render() {
    const { product, isMyProduct, isProductShutdown } = this.props
    return (
      <>
        {!isProductShutdown && this.renderDescription()}
        {!isProductShutdown && this.renderCategoryFields()}
        <View style={styles.rule} />
        <View style={styles.glance}>
          <ItemLikesRow product={product} isMyProduct={isMyProduct} disabled={isProductShutdown} />
          <View style={styles.shortFacts}>
            {this.renderViewCounts()}
            {!isProductShutdown && this.renderDistance()}
          </View>
        </View>
        {this.renderTeam()}
        {this.renderInterest()}
        {this.renderMap()}
      </>
    )
  }
}

/** The facts about a listing, from its description down to the map. */
export const FactRows = connector(Facts)

const flowing = {
  flexDirection: 'row',
  flexWrap: 'wrap',
  alignItems: 'center',
  columnGap: space.m,
} as const

const styles = StyleSheet.create({
  rule: { height: 1, marginHorizontal: space.l, marginVertical: space.s, backgroundColor: color.hairline },
  // One line, unless many people have saved the listing: then views and distance stand below the faces.
  glance: { ...flowing, paddingHorizontal: space.l },
  shortFacts: { ...flowing, flexGrow: 1, flexShrink: 1 },
  shortFact: { flexShrink: 1, minHeight: 28, flexDirection: 'row', alignItems: 'center', gap: space.xs },
  yielding: { flexGrow: 1, flexBasis: 96 },
  shortButton: { minHeight: TOUCH_TARGET, gap: space.m, borderRadius: radius.control },
  shortTexts: { flexShrink: 1 },
  shortText: { ...typography.caption, flexShrink: 1, color: color.text },
  fields: { gap: space.s },
  field: { flexDirection: 'row', gap: space.m },
  fieldLabel: { ...typography.small, flex: 2, color: color.textMuted },
  fieldValue: { flex: 3 },
  valueText: { ...typography.small, color: color.heading },
  startChat: {
    ...typography.caption,
    paddingHorizontal: space.m,
    paddingVertical: 6,
    borderRadius: radius.chip,
    fontWeight: 'bold',
    color: color.brandText,
    backgroundColor: color.brandSoft,
  },
  map: {
    height: 132,
    margin: space.l,
    marginTop: space.s,
    overflow: 'hidden',
    borderRadius: radius.card,
    backgroundColor: color.placeholder,
  },
})
