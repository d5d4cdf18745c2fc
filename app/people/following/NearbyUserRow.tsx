import { PureComponent } from 'react'
import { weakMapMemoize } from 'reselect'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import type { UserWithProducts } from '../../data/records/fetchState'
import { push } from '../../navigation/navigationAction'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { type RootState, store } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { amIFollowing, areWeRealFriend } from '../friends'
import { shopNameOf } from '../names'
import { type SellingItem, UserRow } from '../rows/UserRow'
import { getTrustCount } from '../tolvaneUser'
import { followTolvaneUser, unfollowTolvaneUser } from './following'

/** Where a list stands, for analytics. */
export interface FollowOrigin {
  /** Reported with the press of a button. */
  etFollowActionAttributeVia: string
  /** Reported with the follow or unfollow itself. */
  etFollowAttrVia: string
}

type OwnProps = UserWithProducts & FollowOrigin & { isLastItem?: boolean }

/** The listings that the device knows; the same list for as long as they are the same. */
const getSellingItems = (state: RootState, productTypedIds: readonly TypedId<'product'>[]) =>
  toSellingItems(...productTypedIds.map((id) => getEntity(state, 'product', id)))

const toSellingItems = weakMapMemoize((...products: (RecordOf<'product'> | null)[]) =>
  products.flatMap((product): SellingItem | [] =>
    product
      ? {
          productTypedId: product.id,
          productName: product.name,
          productImageUrl: product.firstProductImage?.url,
        }
      : [],
  ),
)

const connector = connectTo(
  (state, { tolvaneUserTypedId: id, productTypedIds }: OwnProps) => ({
    user: getEntity(state, 'tolvane_user', id),
    isMe: id === getMyTypedId(state),
    isFollowed: amIFollowing(state, id),
    isFriend: areWeRealFriend(state, id),
    mutualFollowerCount: state.friends.mutualFollowerCountMap[id],
    sellingItems: getSellingItems(state, productTypedIds),
  }),
  { alertAction, actions: { followTolvaneUser, unfollowTolvaneUser, tagEvent } },
)

class Row extends PureComponent<OwnProps & ConnectedProps<typeof connector>> {
  private onButtonPress = () => {
    const { tolvaneUserTypedId, etFollowAttrVia, isFollowed, user, actions, alertAction } = this.props
    const origin = { via: this.props.etFollowActionAttributeVia }
    if (!isFollowed) {
      actions.tagEvent(TRACKING_EVENTS.EVENT_PRESSED_ADD_FRIEND_BUTTON, origin)
      return actions.followTolvaneUser(tolvaneUserTypedId, etFollowAttrVia)
    }
    actions.tagEvent(TRACKING_EVENTS.EVENT_PRESSED_REMOVE_FRIEND_BUTTON, origin)
    alertAction.two({
      mfKeyContent: 'page.profile.alert.content.unfollow_user',
      mfArgsContent: { NAME: shopNameOf(user) },
      negative: { mfKey: 'verb.cancel' },
      positive: {
        mfKey: 'verb.unfollow',
        callback: () => actions.unfollowTolvaneUser(tolvaneUserTypedId, etFollowAttrVia),
      },
    })
  }

  private onPress = () =>
    store.dispatch(
      push(PAGE_NAMES.PROFILE_PAGE, {
        userTypedId: this.props.tolvaneUserTypedId,
        src: PAGE_NAMES.PROFILE_PAGE,
      }),
    )

  private onSellingItemPress = ({ productTypedId }: SellingItem) =>
    store.dispatch(push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId }))

  override render() {
    const { user, isMe, isFollowed, isFriend, mutualFollowerCount, sellingItems, isLastItem } = this.props
    const followedKind = isFriend ? 'friends' : 'following'
    return (
      <UserRow
        touchable
        showPrimaryImage
        showSellingItems
        showStats
        isLastItem={isLastItem}
        primaryImageSource={{ uri: user?.profilePic?.url }}
        mfPreformattedTitle={shopNameOf(user)}
        mfKeySubtitle={!isMe && mutualFollowerCount ? 'page.profile.label.some_mutual_followers' : undefined}
        mfArgsSubtitle={{ NUM: mutualFollowerCount }}
        showPrimaryButton={!isMe}
        primaryButtonType={isFollowed ? followedKind : 'follow'}
        sellingItems={sellingItems}
        sellingProductCount={(user?.selling_count ?? 0) + (user?.preexchange_product_count ?? 0)}
        thumbCount={getTrustCount(user)}
        followerCount={user?.follower_count}
        onPress={this.onPress}
        onPrimaryButtonPress={this.onButtonPress}
        onSellingItemPress={this.onSellingItemPress}
        onSellingItemPlaceholderPress={this.onPress}
      />
    )
  }
}

/** A person with some of their listings, and the button to follow them. */
export const NearbyUserRow = connector(Row)
