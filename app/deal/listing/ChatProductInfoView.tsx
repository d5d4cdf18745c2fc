import { type ImageSourcePropType, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { isProductJob, isProductSold } from '../../data/records/productStatus'
import { MFText } from '../../i18n/MFText'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import badgeDeal from '../../img/generated/ic_status_deal_bg_blue.png'
import badgeRemoved from '../../img/generated/ic_status_item_removed.png'
import badgeMissed from '../../img/generated/ic_status_item_sold.png'
import badgeOffered from '../../img/generated/ic_status_offered_bg_blue.png'
import badgeSold from '../../img/generated/ic_status_sold_bg_blue.png'
import { firstNameOf } from '../../people/names'
import { getDevicePosition } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { getOptimisticEntity } from '../../store/entities/entitySelectors'
import { PRODUCT_THUMNAIL_SIZE } from '../../store/vocabulary/layoutSizes'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { Walker } from '../../ui/pictures/Walker'
import { Touchable } from '../../ui/Touchable'
import { color, radius, shadow, space, typography } from '../../ui/theme'
import { distanceText } from './distanceText'

const HEIGHT = 64

interface OwnProps {
  productTypedId: TypedId<'product'>
  topicTypedId?: TypedId<'topic'> | null
  /** As the viewer sees it. */
  topicState?: string
  isProductShutdown?: boolean
  productOwner?: RecordOf<'tolvane_user'> | null
  onPress?(): void
  titleMfKeyOverrided?: MessageKey
  titleMfArgsOverrided?: MessageArgs
  style?: StyleProp<ViewStyle>
}

const BADGES = {
  under_offer: badgeOffered,
  deal: badgeDeal,
  sold: badgeSold,
  not_available: badgeRemoved,
  missed_out: badgeMissed,
} satisfies Record<string, ImageSourcePropType>

const STATUS_OF: Record<string, keyof typeof BADGES | undefined> = {
  state_counter_offering: 'under_offer',
  state_seller_counter_offering: 'under_offer',
  state_sold: 'deal',
  state_pending_rating: 'deal',
  state_me_confirmed_exchanged: 'deal',
  state_other_confirmed_exchange: 'deal',
  state_exchanged: 'sold',
  state_ended: 'sold',
  state_product_removed: 'not_available',
  state_item_sold_to_other: 'missed_out',
}

/** Each text has a single line, on which larger type would show too little. */
const FITTING = { maxFontSizeMultiplier: 1.2 }

const TITLES = {
  soldHere: { owner: 'you_have_sold', buyer: 'you_have_bought', member: 'sold' },
  soldElsewhere: { owner: 'you_have_sold_to_another', buyer: 'you_missed_out', member: 'sold' },
  removed: { owner: 'you_have_removed', buyer: 'someone_has_removed', member: 'someone_has_removed' },
  onSale: { owner: 'you_are_selling', buyer: 'you_are_chatting_about', member: 'you_are_chatting_about' },
} as const

function getTitle(
  product: RecordOf<'product'>,
  topic: RecordOf<'topic'> | null,
  me: TypedId<'tolvane_user'> | null,
) {
  const isBuyer = !topic || topic.product_buyer.id === me
  const viewer = product.owner.id === me ? 'owner' : isBuyer ? 'buyer' : 'member'
  // Outside their chats a seller has simply sold it.
  if (topic ? topic.sold : viewer === 'owner' && isProductSold(product)) return TITLES.soldHere[viewer]
  // The buyer may have bought it in another chat.
  const hasBought = viewer === 'buyer' && product.buyer?.id === me
  if (isProductSold(product)) return TITLES[hasBought ? 'soldHere' : 'soldElsewhere'][viewer]
  return TITLES[product.disabled ? 'removed' : 'onSale'][viewer]
}

// Reads the guesses of a running deal step too, so that the title changes together with the badge.
const connector = connectTo((state, { productTypedId, topicTypedId }: OwnProps) => ({
  product: getOptimisticEntity(state, 'product', productTypedId).entity,
  topic: getOptimisticEntity(state, 'topic', topicTypedId).entity,
  me: getMyTypedId(state),
  position: getDevicePosition(state),
  distanceUnit: state.app.distanceUnit,
}))

type Props = OwnProps & ConnectedProps<typeof connector>

function Facts({ product, topic, me, position, distanceUnit }: Props) {
  if (!product) return null
  const price = { price: product.price, currencyCode: product.currency, withComma: true }
  const isMine = product.owner.id === me
  const distance = isMine ? null : distanceText(position, product, distanceUnit)
  return (
    <View style={styles.facts}>
      {distance && (
        <>
          <Walker />
          <MFText {...FITTING} numberOfLines={1} preformatted={distance} style={styles.distance} />
        </>
      )}
      {!isProductJob(product) && !topic?.sold && (
        <MFText {...FITTING} preformatted={formatPriceWithLocalizationAware(price)} style={styles.price} />
      )}
    </View>
  )
}

function Card(props: Props) {
  const { product, topic, me, topicState = '', onPress } = props
  const status = STATUS_OF[topicState]
  const picture = product?.firstProductImage?.url
  const title = product && (`page.product_details.label.${getTitle(product, topic, me)}` as const)
  const content = (
    <>
      <View style={styles.picture}>
        {picture && (
          <CustomImage
            source={{ uri: CustomImage.convertUrlForImageOptimization(picture, PRODUCT_THUMNAIL_SIZE) }}
            tapToLoad={false}
            placeholderColor={color.placeholder}
            style={StyleSheet.absoluteFill}
          />
        )}
      </View>
      <View style={styles.texts}>
        <MFText
          {...FITTING}
          numberOfLines={1}
          mfKey={props.titleMfKeyOverrided ?? title ?? undefined}
          mfArgs={props.titleMfArgsOverrided ?? { NAME: firstNameOf(props.productOwner) }}
          style={typography.caption}
        />
        <MFText {...FITTING} numberOfLines={1} preformatted={product?.name} style={styles.name} />
        {!props.isProductShutdown && <Facts {...props} />}
      </View>
      {status && (
        <View role="img" aria-label={translate(`interface.deal_status.${status}`)} style={styles.badge}>
          <Icon source={BADGES[status]} />
        </View>
      )}
    </>
  )
  const style = [styles.card, props.style]
  if (!onPress) return <View style={style}>{content}</View>
  return (
    <Touchable hasText style={style} onPress={() => onPress()}>
      {content}
    </Touchable>
  )
}

/** A listing in one row, and where the viewer stands with it. */
export const ChatProductInfoView = connector(Card)

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: HEIGHT,
    borderRadius: radius.card,
    backgroundColor: color.surface,
    overflow: 'hidden',
    ...shadow,
  },
  picture: { width: HEIGHT, alignSelf: 'stretch', backgroundColor: color.placeholder },
  texts: { flex: 1, paddingHorizontal: space.m, paddingVertical: space.xs },
  name: { ...typography.small, color: color.heading, fontWeight: 'bold' },
  facts: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  distance: { ...typography.caption, flex: 1 },
  price: { ...typography.small, color: color.brandText, fontWeight: 'bold' },
  badge: { marginRight: space.m },
})
