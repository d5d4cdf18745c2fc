import { Pressable, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import { timeHelper } from '../../i18n/timeHelper'
import { translate } from '../../i18n/translate'
import arrow from '../../img/generated/arrow_rating_details.png'
import boxEmpty from '../../img/generated/ic_pin_feedback.png'
import boxSelected from '../../img/generated/ic_pin_feedback_selected.png'
import pinMark from '../../img/generated/ic_pinned.png'
import bulb from '../../img/generated/review_bulb.png'
import thumb from '../../img/generated/review_thumb.png'
import { ListingPicture } from '../../messaging/ListingPicture'
import { push } from '../../navigation/navigationAction'
import { Avatar } from '../../people/Avatar'
import { shopNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, textAtLeast, typography } from '../../ui/theme'
import { trustCard } from './trustCells'

const KIND_PICTURE_SIZE = 37

interface OfRating {
  ratingTypedId: TypedId<'rating'>
}

const connector = connectTo((state, { ratingTypedId }: OfRating) => {
  const rating = getEntity(state, 'rating', ratingTypedId)
  return {
    rating,
    sender: getEntity(state, 'tolvane_user', rating?.sender.id),
    product: getEntity(state, 'product', rating?.product.id),
  }
})

type Records = OfRating & ConnectedProps<typeof connector>

const openProfile = (userTypedId: TypedId<'tolvane_user'>) =>
  store.dispatch(push(PAGE_NAMES.PROFILE_PAGE, { userTypedId, src: 'profilePage' }))

const openListing = (productTypedId: TypedId<'product'>) =>
  store.dispatch(push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId }))

/** Who said what. `isTopItem` is the rating that the card is about, not the one given in return. */
const RatingItemContent = connector(
  ({
    rating,
    sender,
    product,
    isTopItem,
    disableGotoOtherPage,
  }: Records & { isTopItem?: boolean; disableGotoOtherPage?: boolean }) => {
    if (!rating) return null
    const deed = rating.sender.id === product?.owner.id ? 'sold' : 'bought'
    const name = <MFText preformatted={shopNameOf(sender)} numberOfLines={2} style={styles.name} />
    return (
      <View style={styles.content}>
        <Icon source={rating.ratingType === 'comment' ? bulb : thumb} />
        <View style={styles.texts}>
          <View style={styles.byline}>
            {isTopItem && !disableGotoOtherPage ? (
              <Touchable
                hasText
                role="link"
                hitSlop={space.s}
                style={styles.nameBox}
                onPress={() => openProfile(rating.sender.id)}
              >
                {name}
              </Touchable>
            ) : (
              name
            )}
            <MFText
              mfKey={`page.profile.label.${deed}${isTopItem ? '_date' : ''}`}
              mfArgs={{ DATE: timeHelper.getHumanReadableTimeAgo(rating.createdAt) }}
              numberOfLines={1}
              style={styles.deed}
            />
          </View>
          {rating.content ? <MFText preformatted={rating.content} style={typography.small} /> : null}
        </View>
      </View>
    )
  },
)

export interface Expandable {
  expanded: boolean
  onPressExpand(ratingTypedId: TypedId<'rating'>): void
}

type CardProps = Records & Expandable & { pinned?: boolean; disableGotoOtherPage?: boolean }

/** A rating that a person received and, once expanded, the one that they gave for the same deal. */
export const TrustListRatingItem = connector((props: CardProps) => {
  const { rating, sender, product, pinned, expanded, disableGotoOtherPage, onPressExpand } = props
  if (!rating?.other_rating) return null
  const photo = product && <ListingPicture product={product} size={40} style={styles.photo} />
  return (
    <View style={[styles.rating, !expanded && styles.collapsed]}>
      <View style={styles.top}>
        <RatingItemContent ratingTypedId={rating.id} isTopItem disableGotoOtherPage={disableGotoOtherPage} />
        <View style={styles.pictures}>
          {product && !disableGotoOtherPage ? (
            <Touchable
              accessibilityLabel={product.name}
              style={styles.photo}
              onPress={() => openListing(product.id)}
            >
              {photo}
            </Touchable>
          ) : (
            photo
          )}
          <View style={styles.rater}>
            <Avatar person={sender} size={26} />
          </View>
        </View>
      </View>
      {expanded ? (
        <View style={styles.answer}>
          <RatingItemContent ratingTypedId={rating.other_rating.id} />
        </View>
      ) : (
        <Touchable
          mfKeyLabel="page.profile.trust_list.label.show_answer"
          hitSlop={10}
          style={styles.arrow}
          onPress={() => onPressExpand(rating.id)}
        >
          <Icon source={arrow} />
        </Touchable>
      )}
      {pinned && (
        <View role="img" aria-label={translate('page.profile.trust_list.label.pinned')} style={styles.pin}>
          <Icon source={pinMark} />
        </View>
      )}
    </View>
  )
})

type SelectableProps = Records &
  Expandable & { selected: boolean; onPress(ratingTypedId: TypedId<'rating'>): void }

/** A card with a box in front. The box is the control; the rest of the row only widens it for a finger. */
export const SelectableRatingItem = connector(
  ({ ratingTypedId, sender, selected, expanded, onPress, onPressExpand }: SelectableProps) => {
    const toggle = () => onPress(ratingTypedId)
    return (
      <Pressable accessible={false} tabIndex={-1} style={styles.selectable} onPress={toggle}>
        <Touchable
          role="checkbox"
          aria-checked={selected}
          mfKeyLabel="page.pin_feedback.label.pin"
          mfArgsLabel={{ NAME: shopNameOf(sender) }}
          feedback="none"
          style={styles.box}
          onPress={toggle}
        >
          <Icon source={selected ? boxSelected : boxEmpty} />
        </Touchable>
        <View style={styles.card}>
          <TrustListRatingItem
            ratingTypedId={ratingTypedId}
            disableGotoOtherPage
            expanded={expanded}
            onPressExpand={onPressExpand}
          />
        </View>
      </Pressable>
    )
  },
)

const styles = StyleSheet.create({
  rating: trustCard,
  collapsed: { paddingBottom: space.xs },
  top: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: space.s },
  content: { ...textAtLeast(130), flexDirection: 'row', alignItems: 'flex-start', gap: space.m },
  texts: { flex: 1, minHeight: KIND_PICTURE_SIZE, justifyContent: 'center' },
  byline: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.xs },
  nameBox: { maxWidth: '100%' },
  name: { ...typography.small, fontWeight: 'bold', color: color.heading },
  deed: { ...typography.small, color: color.textMuted },
  pictures: { width: 56, height: 40 },
  photo: { width: 40, borderRadius: radius.control },
  rater: {
    position: 'absolute',
    right: 0,
    top: 22,
    padding: 2,
    borderRadius: 15,
    backgroundColor: color.surface,
    pointerEvents: 'none',
  },
  arrow: { alignSelf: 'center', paddingHorizontal: space.m },
  answer: {
    flexDirection: 'row',
    marginTop: space.l,
    marginLeft: KIND_PICTURE_SIZE + space.m,
    paddingTop: space.m,
    borderTopWidth: 1,
    borderColor: color.hairline,
  },
  pin: { position: 'absolute', top: space.xs, right: space.xs },
  selectable: {
    flexDirection: 'row',
    alignItems: 'center',
    marginLeft: -space.s,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  box: { width: TOUCH_TARGET, height: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  card: { flex: 1 },
})
