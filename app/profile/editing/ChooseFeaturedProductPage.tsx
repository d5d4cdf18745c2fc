import { Component } from 'react'
import { FlatList, type LayoutChangeEvent, StyleSheet } from 'react-native'
import { createSelector } from 'reselect'
import { NO_ID, type TypedId } from '../../../contract/values'
import { isProductActive } from '../../data/records/productStatus'
import { fetchProducts } from '../../feeds/lists/fetchProducts'
import { getColumnCount, reloadAtMount } from '../../feeds/lists/listRules'
import { DUMMY_FETCH_STATE, getOverallEndReached } from '../../feeds/lists/productListFetchState'
import {
  getFetchState,
  getSelectedCategoryKeysForFeed,
  getSortOrderForFeed,
} from '../../feeds/lists/productListState'
import emptyShopPicture from '../../img/generated/img_empty_shop.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { profileAction } from '../../people/profileAction'
import { getFeaturedProductTypedId } from '../../people/tolvaneUser'
import { type ConnectedProps, connectTo } from '../../store/connect'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { getEntityFromTable, getEntityTable } from '../../store/entities/entitySelectors'
import { FEED_TYPE_PROFILE } from '../../store/vocabulary/feedTypes'
import { INITIAL_NUM_OF_PRODUCTS_FETCHING } from '../../store/vocabulary/limits'
import { Page } from '../../ui/pages/Page'
import { EmptyState } from '../../ui/states/EmptyState'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { RetryRow } from '../../ui/states/RetryRow'
import { color, space } from '../../ui/theme'
import { SaveButton } from '../SaveButton'
import { FeaturedListingCell } from './FeaturedListingCell'

const GAP = space.s

const getMyList = (state: RootState) =>
  getFetchState(state, { feedType: FEED_TYPE_PROFILE, instanceKey: getMyTypedId(state) ?? NO_ID }) ??
  DUMMY_FETCH_STATE

const selectActiveListings = createSelector(
  getMyList,
  (state: RootState) => getEntityTable(state, 'product'),
  (list, products) =>
    [...new Set(list.itemIdsBySection.flat())].filter((id) => {
      const product = getEntityFromTable(products, id)
      return product && isProductActive(product)
    }),
)

const connector = connectTo(
  (state) => ({
    myTypedId: getMyTypedId(state) ?? NO_ID,
    featuredTypedId: getFeaturedProductTypedId(state, getMyTypedId(state)) ?? null,
    list: getMyList(state),
    rows: selectActiveListings(state),
    sortOrder: getSortOrderForFeed(state, FEED_TYPE_PROFILE),
    categoryKeys: getSelectedCategoryKeysForFeed(state, FEED_TYPE_PROFILE),
    numberOfColumns: getColumnCount(state),
    isMarkingFeaturedProduct: state.tolvaneUser.isMarkingFeaturedProduct,
  }),
  { profileAction, productListAction: { fetchProducts } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'ChooseFeaturedProductPage'>

interface State {
  /** Absent until a cell is tapped. */
  chosen?: TypedId<'product'> | null
  width: number
}

class ChooseFeaturedProduct extends Component<Props, State> {
  override state: State = { width: 0 }

  /** My shop has loaded the list already, unless the settings led here. */
  override componentDidMount() {
    if (reloadAtMount(this.feed, this.props.list)) this.fetch(true)
  }

  private get feed() {
    return { feedType: FEED_TYPE_PROFILE, productInfo: { ownerTypedId: this.props.myTypedId } } as const
  }

  private fetch(refresh: boolean) {
    const { myTypedId, sortOrder, categoryKeys, numberOfColumns, productListAction } = this.props
    void productListAction.fetchProducts({
      ...this.feed,
      instanceKey: myTypedId,
      cacheKey: myTypedId,
      limit: INITIAL_NUM_OF_PRODUCTS_FETCHING,
      numberOfColumns,
      sortOrder,
      categoryKeys,
      refresh,
    })
  }

  private get selected() {
    return this.state.chosen === undefined ? this.props.featuredTypedId : this.state.chosen
  }

  private onCellPress = (id: TypedId<'product'>) =>
    this.setState({ chosen: id === this.selected ? null : id })

  private onConfirm = () => this.props.profileAction.markFeaturedProduct(this.selected)

  private onEndReached = () => {
    if (!this.props.list.failed) this.fetch(false)
  }

  private onRetry = () => this.fetch(this.props.list.failed === 'refresh')

  private onLayout = ({ nativeEvent }: LayoutChangeEvent) =>
    this.setState({ width: nativeEvent.layout.width })

  private renderFooter() {
    const { list, rows } = this.props
    if (list.isFetching) return <LoadingIndicator style={styles.spinner} />
    if (list.failed)
      return rows.length > 0 ? (
        <RetryRow mfKey="interface.failed.title" onRetry={this.onRetry} />
      ) : (
        <FailedState onRetry={this.onRetry} />
      )
    if (rows.length > 0 || !getOverallEndReached(list)) return null
    return <EmptyState picture={emptyShopPicture} mfKeyText="page.choose_featured_product.empty" />
  }

  override render() {
    const { rows, numberOfColumns, isMarkingFeaturedProduct } = this.props
    const width = Math.max(0, (this.state.width - GAP) / numberOfColumns - GAP)
    return (
      <Page
        mfKeyTitle="page.choose_featured_product.title"
        right={<SaveButton mfKey="verb.confirm" screen={this.props} onSave={this.onConfirm} />}
        style={styles.ground}
      >
        <FlatList
          key={numberOfColumns}
          data={rows}
          keyExtractor={(id) => id}
          numColumns={numberOfColumns}
          windowSize={11}
          removeClippedSubviews={false}
          contentContainerStyle={styles.grid}
          columnWrapperStyle={styles.row}
          renderItem={({ item }) => (
            <FeaturedListingCell
              productTypedId={item}
              width={width}
              selected={item === this.selected}
              onPress={this.onCellPress}
            />
          )}
          ListFooterComponent={this.renderFooter()}
          ListFooterComponentStyle={styles.footer}
          onEndReachedThreshold={3}
          onEndReached={this.onEndReached}
          onLayout={this.onLayout}
        />
        {isMarkingFeaturedProduct && <LoadingOverlay />}
      </Page>
    )
  }
}

/** My listings on sale, of which one or none is to stand first in my shop. */
export const ChooseFeaturedProductPage = connector(ChooseFeaturedProduct)

const styles = StyleSheet.create({
  ground: { backgroundColor: color.placeholder },
  grid: { flexGrow: 1, padding: GAP },
  row: { gap: GAP, paddingBottom: GAP },
  footer: { flexGrow: 1 },
  spinner: { paddingVertical: 20 },
})
