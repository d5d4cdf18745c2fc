import { PureComponent } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { getIsLiked } from '../../deal/likes'
import { MFText } from '../../i18n/MFText'
import { shopNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import {
  getEntityFromTable,
  getEntityTable,
  getProductLikedUserIdsByProductTypedId,
} from '../../store/entities/entitySelectors'
import { NATIVE_DRIVER } from '../../ui/animation'
import { FixedSizeText } from '../../ui/FixedSizeText'
import { ProfileImage } from '../../ui/pictures/ProfileImage'
import { Touchable } from '../../ui/Touchable'
import { color, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { detailAction } from '../detailAction'
import { LikeButton } from './LikeButton'
import { chooseLikers } from './liking'

const AVATAR = 24
const GAP = space.xs

/** My picture appears over the heart, then pushes the others aside. */
const ENTRANCE = { hidden: 0, overHeart: 1, inPlace: 2 }

interface OwnProps {
  product: RecordOf<'product'>
  isMyProduct: boolean
  disabled: boolean
}

const connector = connectTo(
  (state, { product }: OwnProps) => ({
    myIdIfLiked: getIsLiked(state, product.id) ? getMyTypedId(state) : null,
    likerIds: getProductLikedUserIdsByProductTypedId(state, product.id),
    users: getEntityTable(state, 'tolvane_user'),
  }),
  { detailAction },
)

type Props = OwnProps & ConnectedProps<typeof connector>

class Likes extends PureComponent<Props> {
  private readonly entrance = new Animated.Value(ENTRANCE.inPlace)
  private readonly myOpacity = this.along([0, 1, 1])
  private readonly shift = { transform: [{ translateX: this.along([-AVATAR - GAP, -AVATAR - GAP, 0]) }] }

  override componentDidUpdate(before: Props) {
    if (before.myIdIfLiked === this.props.myIdIfLiked) return
    this.entrance.setValue(this.props.myIdIfLiked ? ENTRANCE.hidden : ENTRANCE.inPlace)
    if (!this.props.myIdIfLiked) return
    const step = (toValue: number, duration: number) =>
      Animated.timing(this.entrance, {
        toValue,
        duration,
        isInteraction: false,
        useNativeDriver: NATIVE_DRIVER,
      })
    Animated.sequence([step(ENTRANCE.overHeart, 500), step(ENTRANCE.inPlace, 200)]).start()
  }

  private along(outputRange: number[]) {
    return this.entrance.interpolate({ inputRange: Object.values(ENTRANCE), outputRange })
  }

  private toggle(gate: string) {
    const { product, detailAction } = this.props
    return detailAction.toggleLike(product.id, 'detail', {
      via: `productdetails:${gate}`,
      shouldResumeAction: false,
    })
  }

  private renderLiker = (id: string | null, place: number) => {
    const { users, myIdIfLiked, disabled, detailAction } = this.props
    const user = getEntityFromTable(users, id)
    const picture = (
      <ProfileImage fetchFromRemote source={{ uri: user?.profilePic?.url }} style={styles.avatar} />
    )
    return (
      <Animated.View
        key={id ?? place}
        style={id !== null && id === myIdIfLiked && { opacity: this.myOpacity }}
      >
        {user && !user.is_anonymous && !disabled ? (
          <Touchable accessibilityLabel={shopNameOf(user)} onPress={() => detailAction.openProfile(user.id)}>
            {picture}
          </Touchable>
        ) : (
          picture
        )}
      </Animated.View>
    )
  }

  private renderHint() {
    const { isMyProduct, disabled } = this.props
    if (isMyProduct)
      return <MFText mfKey="page.product_details.label.no_likes_for_my_item" style={styles.hint} />
    return (
      <Touchable hasText disabled={disabled} hitSlop={space.m} onPress={() => this.toggle('like-hint')}>
        <MFText mfKey="page.product_details.label.no_likes_for_other_item" style={styles.hint} />
      </Touchable>
    )
  }

  override render() {
    const { product, likerIds, myIdIfLiked, isMyProduct, disabled } = this.props
    const { shown, restCount } = chooseLikers(product.likeCount ?? 0, likerIds, myIdIfLiked)
    return (
      <View style={styles.row}>
        <LikeButton
          isLiked={myIdIfLiked !== null}
          iconSize={20}
          disabled={disabled || isMyProduct}
          onPress={() => this.toggle(myIdIfLiked ? 'like' : 'not-like')}
        />
        {shown.length === 0 ? (
          this.renderHint()
        ) : (
          <Animated.View style={[styles.likers, this.shift]}>
            {shown.map(this.renderLiker)}
            {restCount > 0 && <FixedSizeText style={styles.rest}>+ {restCount}</FixedSizeText>}
          </Animated.View>
        )}
      </View>
    )
  }
}

/** The heart, and the faces of the people who have saved the listing. */
export const ItemLikesRow = connector(Likes)

const styles = StyleSheet.create({
  row: {
    flexShrink: 1,
    minHeight: TOUCH_TARGET,
    flexDirection: 'row',
    alignItems: 'center',
    // The heart itself lines up with the icons above, not its touch area.
    marginLeft: -space.m,
  },
  likers: { flexDirection: 'row', alignItems: 'center', gap: GAP, pointerEvents: 'box-none' },
  avatar: { width: AVATAR, height: AVATAR, borderRadius: AVATAR / 2, backgroundColor: color.placeholder },
  rest: { ...typography.caption, color: color.text, marginLeft: space.xs },
  hint: { ...typography.caption, color: color.text, flexShrink: 1 },
})
