import { PureComponent } from 'react'
import {
  type GestureResponderEvent,
  type ImageStyle,
  Platform,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewProps,
} from 'react-native'
import type { TypedId } from '../../../contract/values'
import { TLNImageView } from '../../../device/media/image'
import { baseText } from '../../i18n/baseText'
import { type MessageKey, translate } from '../../i18n/translate'
import iconLike from '../../img/generated/ic_cell_like.png'
import iconLiked from '../../img/generated/ic_cell_liked.png'
import iconNoPhoto from '../../img/generated/ic_cell_no_photo.png'
import iconShare from '../../img/generated/ic_cell_share.png'
import iconVideo from '../../img/generated/ic_cell_video.png'
import iconWalk from '../../img/generated/walker_standing.png'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET } from '../../ui/theme'
import { OfferTiles } from '../mutualAid/OfferTiles'
import { InfoBand, lineHeight } from './InfoBand'
import { makeProductCellRecord, type ProductCellRecord } from './productCellRecord'

export interface CellEvents {
  onCellPress?(event: { id: TypedId<'product'>; section: number; $type?: string }): void
  onCellShareButtonPress?(event: { id: TypedId<'product'> }): void
  /** `productLiked` is the state before the tap. */
  onCellLikeButtonPress?(event: { id: TypedId<'product'>; productLiked: boolean }): void
  onCellBoostButtonPress?(event: { id: TypedId<'product'> }): void
  onCellPinch?(): void
}

interface Props {
  productTypedId: TypedId<'product'>
  /** The server placed it here because it is boosted. */
  isPromoted: boolean
  section: number
  left: number
  top: number
  width: number
  /** The cell will be gone before a picture could arrive, so none is asked for. */
  isFleeting: boolean
  shouldFetchFromRemote: boolean
  shouldHideBoostButton: boolean
  /** The same object for as long as the cell lives. */
  events: CellEvents
}

const MAX_ZOOM = 3

/** Larger texts would cover the photo, and each other. */
const ON_PHOTO = { maxFontSizeMultiplier: 1.4 }

const connector = connectTo((state, { productTypedId, isPromoted, shouldHideBoostButton }: Props) =>
  makeProductCellRecord(state, productTypedId, { isPromoted, shouldHideBoostButton }),
)

function statusOf(cell: ProductCellRecord): MessageKey | undefined {
  if (cell.shouldShowExchanged) return 'view.productlist.cell.exchanged'
  return cell.isProductSold ? 'verb.sold' : undefined
}

/** The short facts at the foot of the photo. */
const factsOf = ({ topicCount, teamMemberCount, hideWalkingTime, formattedWalkingTime }: ProductCellRecord) =>
  [
    !hideWalkingTime && formattedWalkingTime,
    topicCount > 0 && translate('product_list.count', { COUNT: topicCount }),
    teamMemberCount > 0 && translate('view.productlist.cell.team', { COUNT: teamMemberCount }),
  ].filter((fact) => typeof fact === 'string')

class Cell extends PureComponent<Props & ConnectedProps<typeof connector>, { zoom: number }> {
  override state = { zoom: 1 }
  /** How far apart the fingers were when the pinch began. */
  private pinchSpan = 0
  /** Lifting the fingers from a pinch is no tap. */
  private wasPinched = false

  private focused?: { blur(): void }

  /** The grid has handed this view to another listing; a key meant for the last one must not reach it. */
  override componentDidUpdate(before: Props) {
    if (before.productTypedId !== this.props.productTypedId) this.focused?.blur()
  }

  private onFocus: ViewProps['onFocus'] = ({ target }) => {
    this.focused = target
  }

  private get listing() {
    return { id: this.props.productTypedId }
  }

  private onPressIn = () => {
    this.wasPinched = false
  }

  private onPress = () => {
    if (this.wasPinched) return
    return this.props.events.onCellPress?.({ ...this.listing, section: this.props.section })
  }

  private onShare = () => this.props.events.onCellShareButtonPress?.(this.listing)
  private onBoost = () => this.props.events.onCellBoostButtonPress?.(this.listing)
  private onLike = () =>
    this.props.events.onCellLikeButtonPress?.({ ...this.listing, productLiked: this.props.isLikedByMe })

  private onTouchMove = ({ nativeEvent: { touches } }: GestureResponderEvent) => {
    const [one, other] = [touches[0], touches[1]]
    if (!one || !other) return
    const span = Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY)
    if (!this.pinchSpan) this.props.events.onCellPinch?.()
    this.pinchSpan ||= span
    this.wasPinched = true
    this.setState({ zoom: Math.min(Math.max(span / this.pinchSpan, 1), MAX_ZOOM) })
  }

  private onTouchEnd = () => {
    this.pinchSpan = 0
    this.setState({ zoom: 1 })
  }

  private renderPhoto() {
    const { props: cell } = this
    const { shouldFetchFromRemote } = cell
    const { zoom } = this.state
    // The picture that came with an offer of help could say anything, in the place of the app's own card.
    if (cell.helpWith) {
      return (
        <View style={[styles.fill, styles.offer]}>
          <View style={{ gap: space.s, transform: [{ scale: cell.width / OFFER_WIDTH }] }}>
            <OfferTiles helpWith={cell.helpWith} />
          </View>
        </View>
      )
    }
    const fallback = <Icon source={iconNoPhoto} />
    if (!cell.imageUrl) return fallback
    const photo = {
      source: { uri: cell.imageUrl },
      style: [styles.fill, zoom > 1 && { transform: [{ scale: zoom }] }],
      fallback,
    }
    // Only a picture that may have to wait needs the dearer view that asks the store and the cache.
    return shouldFetchFromRemote ? <TLNImageView {...photo} /> : <CustomImage {...photo} tapToLoad={false} />
  }

  private renderCornerButton() {
    const { name, hideShare, hideLike, isMyProduct, isLikedByMe, fromMutualAid } = this.props
    const share = { mfKeyLabel: 'view.productlist.cell.share', onPress: this.onShare } as const
    const like = { mfKeyLabel: 'view.productlist.cell.save', onPress: this.onLike, role: 'checkbox' } as const
    if (hideShare && (hideLike || isMyProduct)) return null
    const heart = isLikedByMe ? iconLiked : iconLike
    return (
      <Touchable
        {...(hideShare ? { ...like, 'aria-checked': isLikedByMe } : share)}
        mfArgsLabel={{ NAME: name }}
        style={[styles.cornerButton, fromMutualAid && styles.inCorner]}
      >
        <Icon source={hideShare ? heart : iconShare} size={fromMutualAid ? 22 : undefined} />
      </Touchable>
    )
  }

  /** The facts lie on the photo. The picture of an offer of help is made of words, so there they stand below it. */
  private renderFacts(facts: string) {
    const { fromMutualAid, hideWalkingTime, formattedWalkingTime, width } = this.props
    const besideOwner = { maxWidth: width - OWNER - 3 * INSET }
    const tone = fromMutualAid ? color.textMuted : color.onBrand
    return (
      facts !== '' && (
        <View style={[styles.facts, !fromMutualAid && [styles.onPhoto, besideOwner]]}>
          {!hideWalkingTime && formattedWalkingTime && <Icon source={iconWalk} tintColor={tone} />}
          <Text {...(!fromMutualAid && ON_PHOTO)} style={[tagText, styles.fact, { color: tone }]}>
            {facts}
          </Text>
        </View>
      )
    )
  }

  private renderOwner(style: StyleProp<ImageStyle>) {
    const { ownerProfilePicUrl: uri, shouldFetchFromRemote, isFleeting } = this.props
    return uri && shouldFetchFromRemote && !isFleeting && <TLNImageView source={{ uri }} style={style} />
  }

  private renderHelper(facts: string) {
    return (
      <View style={[styles.helperBand, { height: lineHeight() }]}>
        {this.renderOwner(styles.helper)}
        <Text numberOfLines={1} style={styles.helperName}>
          {this.props.name}
        </Text>
        {this.renderFacts(facts)}
      </View>
    )
  }

  private renderBoost() {
    const { props: cell } = this
    if (!cell.isMyProduct || !cell.shouldShowBoostButton) {
      return (
        cell.isPromoted && (
          <Text {...ON_PHOTO} aria-hidden style={[styles.boost, styles.boostText, styles.inert]}>
            {cell.promoteText}
          </Text>
        )
      )
    }
    return (
      <Touchable hasText hitSlop={space.s} style={styles.boost} onPress={this.onBoost}>
        <Text {...ON_PHOTO} style={styles.boostText}>
          {translate(cell.isBoosting ? 'native.boost_button.boosted' : 'native.boost_button.boost')}
        </Text>
      </Touchable>
    )
  }

  override render() {
    const { props: cell } = this
    const { left, top, width, isFleeting } = cell
    const price = cell.hidePrice ? '' : cell.formattedPriceString
    const status = translate(statusOf(cell))
    const facts = factsOf(cell).join(' · ')
    const label = [cell.name, price, status, cell.isPromoted && cell.promoteText, facts]
      .filter(Boolean)
      .join(', ')
    return (
      <View
        testID={cell.fromMutualAid ? 'mutual-aid-cell' : 'product-cell'}
        onFocus={this.onFocus}
        style={[styles.cell, { left, top, width }]}
      >
        <Touchable
          accessibilityLabel={label}
          feedback={this.state.zoom > 1 ? 'none' : 'fade'}
          style={styles.card}
          onPressIn={this.onPressIn}
          onPress={this.onPress}
        >
          <View
            style={styles.photo}
            onTouchMove={this.onTouchMove}
            onTouchEnd={this.onTouchEnd}
            onTouchCancel={this.onTouchEnd}
          >
            {!isFleeting && this.renderPhoto()}
            {status ? (
              <View style={[styles.fill, styles.veil]}>
                <Text style={styles.status}>{status}</Text>
              </View>
            ) : (
              cell.is_first_media_video && <Icon source={iconVideo} />
            )}
            {!cell.fromMutualAid && this.renderFacts(facts)}
            {!cell.fromMutualAid && this.renderOwner(styles.owner)}
          </View>
          {cell.fromMutualAid ? this.renderHelper(facts) : <InfoBand name={cell.name} price={price} />}
        </Touchable>
        {this.renderBoost()}
        {this.renderCornerButton()}
      </View>
    )
  }
}

/** One listing of the grid. Its buttons lie beside the pressable photo, since buttons cannot be nested. */
export const ProductCell = connector(Cell)

const INSET = 6
const OFFER_WIDTH = 360
const OWNER = 26

// A pinch enlarges the photo, not the page as well. React Native's types do not know this browser style.
const keepPinchInBrowser: object | false = Platform.OS === 'web' && { touchAction: 'pan-x pan-y' }

const tag = {
  position: 'absolute',
  left: INSET,
  paddingHorizontal: space.s,
  borderRadius: radius.card,
} as const
const tagText = { ...baseText, fontSize: 12, lineHeight: 20 } as const

const styles = StyleSheet.create({
  cell: { position: 'absolute' },
  fill: { position: 'absolute', inset: 0 },
  offer: { alignItems: 'center', justifyContent: 'center', backgroundColor: color.brandSoft },
  inert: { pointerEvents: 'none' },
  card: { borderRadius: radius.control, overflow: 'hidden', backgroundColor: color.surface },
  photo: {
    ...keepPinchInBrowser,
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: color.hairline,
  },
  veil: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.scrim,
  },
  status: { ...baseText, fontSize: 17, fontWeight: 'bold', color: color.onBrand, textTransform: 'uppercase' },
  facts: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  fact: { flexShrink: 1 },
  onPhoto: { ...tag, bottom: INSET, backgroundColor: 'rgba(0, 0, 0, 0.6)' },
  boost: { ...tag, top: INSET, backgroundColor: color.surface },
  boostText: { ...tagText, fontWeight: 'bold', color: color.brandText },
  owner: {
    position: 'absolute',
    right: INSET,
    bottom: INSET,
    width: OWNER,
    height: OWNER,
    borderRadius: OWNER / 2,
    borderWidth: 1.5,
    borderColor: color.surface,
    backgroundColor: color.placeholder,
  },
  helper: { width: 18, height: 18, borderRadius: 9, backgroundColor: color.placeholder },
  helperBand: { flexDirection: 'row', alignItems: 'center', gap: space.xs, paddingHorizontal: space.xs },
  helperName: { ...baseText, flex: 1, fontSize: 12, color: color.text },
  // Clear of the words in the picture.
  inCorner: { alignItems: 'flex-end', justifyContent: 'flex-start', padding: 2 },
  cornerButton: {
    position: 'absolute',
    top: 0,
    right: 0,
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    borderRadius: TOUCH_TARGET / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
