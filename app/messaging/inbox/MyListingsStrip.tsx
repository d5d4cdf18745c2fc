import { PureComponent } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { requireAuth } from '../../account/gates/authGate'
import { presentSellPageWithLocationRequired } from '../../account/gates/presentSellPage'
import { MFText } from '../../i18n/MFText'
import iconShare from '../../img/generated/ic_cell_share.png'
import iconInterest from '../../img/generated/ic_listing_interest.png'
import { push } from '../../navigation/navigationAction'
import { isOnSale } from '../../promotion/productPromotion'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { type RootState, store } from '../../store/currentStore'
import { getMe, getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { IconButton } from '../../ui/buttons/IconButton'
import { Icon } from '../../ui/pictures/Icon'
import { Bone, Skeleton } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { ListingPicture } from '../ListingPicture'
import { fetchMyProducts, selectProductTypedIds } from '../myProducts'
import { shareFromInbox } from './rowAction'

const TILE_SIZE = 80

const tileConnector = connectTo((state, { productTypedId }: { productTypedId: TypedId<'product'> }) => ({
  product: getEntity(state, 'product', productTypedId),
}))

const Tile = tileConnector(({ product }: ConnectedProps<typeof tileConnector>) => {
  if (!isOnSale(product)) return null
  const { id: productTypedId, name: NAME, interest_unchat_count: COUNT = 0 } = product
  const open = (page: 'PRODUCT_DETAILS_PAGE' | 'PRODUCT_INTEREST_PAGE') => () =>
    store.dispatch(push(PAGE_NAMES[page], { productTypedId }))
  return (
    <View style={styles.tile}>
      <Touchable accessibilityLabel={NAME} onPress={open('PRODUCT_DETAILS_PAGE')}>
        <ListingPicture product={product} size={TILE_SIZE} style={styles.picture} />
      </Touchable>
      <IconButton
        source={iconShare}
        iconSize={26}
        mfKeyLabel="interface.share_listing"
        mfArgsLabel={{ NAME }}
        style={styles.share}
        onPress={() => shareFromInbox(productTypedId)}
      />
      {COUNT > 0 && (
        <Touchable
          mfKeyLabel="interface.count.interested"
          mfArgsLabel={{ COUNT, NAME }}
          hitSlop={10}
          style={styles.badge}
          onPress={open('PRODUCT_INTEREST_PAGE')}
        >
          <Icon source={iconInterest} />
          <MFText
            mfKey="page.inbox.product_list.cell.product_interest_count"
            mfArgs={{ COUNT }}
            style={styles.count}
          />
        </Touchable>
      )}
    </View>
  )
})

const hasListingOnSale = (state: RootState) =>
  selectProductTypedIds(state).some((id) => isOnSale(getEntity(state, 'product', id)))

/** The strip has its full height from the start, so that the chats below do not move. */
const expectsListings = (state: RootState) =>
  state.myProducts.isFetching && !state.myProducts.pageInfo && Boolean(getMe(state)?.selling_count)

const connector = connectTo(
  (state) => ({
    productTypedIds: selectProductTypedIds(state),
    hasListings: hasListingOnSale(state) || expectsListings(state),
    /** Null while my listings cannot be asked for. */
    sellerId: isLoggedIn(state) && getLastKnownGeolocation(state) ? getMyTypedId(state) : null,
  }),
  { actions: { fetchMyProducts, presentSellPageWithLocationRequired, requireAuth } },
)

type Props = ConnectedProps<typeof connector>

class Strip extends PureComponent<Props> {
  override componentDidMount() {
    void this.props.actions.fetchMyProducts({ refresh: true })
  }

  override componentDidUpdate(before: Props) {
    if (before.sellerId !== this.props.sellerId) void this.props.actions.fetchMyProducts({ refresh: true })
  }

  private onSellPress = () => {
    const { requireAuth, presentSellPageWithLocationRequired } = this.props.actions
    requireAuth({ via: 'inbox:sell' }, () => presentSellPageWithLocationRequired({}, 'chats_tab'))
  }

  override render() {
    const { productTypedIds, hasListings, actions } = this.props
    if (!hasListings)
      return (
        <View style={[styles.strip, styles.invitation]}>
          <MFText mfKey="page.inbox.product_list.label.what_are_you_selling_today" style={styles.question} />
          <Button
            mfKey="page.inbox.product_list.label.sell_now"
            style={styles.sell}
            onPress={this.onSellPress}
          />
        </View>
      )
    return (
      <View style={styles.strip}>
        <MFText role="heading" mfKey="page.inbox.label.share_and_start_chat" style={styles.heading} />
        <FlatList
          horizontal
          role="toolbar"
          data={productTypedIds}
          keyExtractor={(id) => id}
          renderItem={({ item }) => <Tile productTypedId={item} />}
          ListEmptyComponent={
            <Skeleton>
              <Bone width={TILE_SIZE} height={TILE_SIZE} borderRadius={radius.card} />
            </Skeleton>
          }
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={styles.tiles}
          onEndReached={() => actions.fetchMyProducts()}
        />
      </View>
    )
  }
}

/** What I have on sale, ready to be shared; without anything, the invitation to sell. */
export const MyListingsStrip = connector(Strip)

const styles = StyleSheet.create({
  strip: { paddingVertical: space.m, backgroundColor: color.ground },
  invitation: { flexDirection: 'row', alignItems: 'center', gap: space.m, paddingHorizontal: space.l },
  question: { ...typography.small, flex: 1, fontWeight: 'bold', color: color.heading },
  sell: { minHeight: 40, paddingHorizontal: space.l },
  heading: { ...typography.caption, fontWeight: 'bold', paddingHorizontal: space.l },
  tiles: { paddingLeft: space.l, paddingTop: space.s },
  tile: { marginRight: space.m },
  picture: { borderRadius: radius.card },
  share: { position: 'absolute', right: -5, bottom: -5 },
  badge: {
    position: 'absolute',
    top: -6,
    right: -6,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 6,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: color.ground,
    // Not red, which stands for unread messages.
    backgroundColor: color.heading,
  },
  count: { fontSize: 12, lineHeight: 20, fontWeight: 'bold', color: color.onBrand },
})
