import { Component } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import { createSelector } from 'reselect'
import type { TypedId } from '../../../contract/values'
import { deviceInfo } from '../../../device/phone/platform'
import { isProductActive } from '../../data/records/productStatus'
import type { PageRequest } from '../../feeds/lists/feedSettings'
import { productListAction } from '../../feeds/lists/productListAction'
import { DUMMY_FETCH_STATE } from '../../feeds/lists/productListFetchState'
import { getFetchState, getSortOrderForFeed } from '../../feeds/lists/productListState'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import pictureSell from '../../img/generated/ic_cell_sell.png'
import { type ConnectedProps, connectTo } from '../../store/connect'
import type { RootState } from '../../store/currentStore'
import { getEntityFromTable, getEntityTable } from '../../store/entities/entitySelectors'
import { INITIAL_NUM_OF_PRODUCTS_FETCHING } from '../../store/vocabulary/limits'
import { Icon } from '../../ui/pictures/Icon'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { SelectableProductListCell } from './SelectableProductListCell'

const SELL_CELL = 'sell'

type Cell = typeof SELL_CELL | TypedId<'product'>
const SCREENS_AHEAD = 3

interface OwnProps extends Pick<PageRequest, 'feedType' | 'instanceKey' | 'productInfo'> {
  mfKeySell: MessageKey
  /** Without it the listings are opened and shared, not chosen. */
  selection?: readonly TypedId<'product'>[]
  onPressSell(): void
  onPressListing(productTypedId: TypedId<'product'>): void
  onPressShare?(productTypedId: TypedId<'product'>): void
}

const getList = (state: RootState, props: OwnProps) => getFetchState(state, props) ?? DUMMY_FETCH_STATE

/** While the list starts over, it may still hold the listings of another group. */
const selectRowData = createSelector(
  getList,
  (state: RootState) => getEntityTable(state, 'product'),
  ({ itemIdsBySection, isRefreshing, failed }, products): Cell[] => {
    const ids = isRefreshing || failed === 'refresh' ? [] : [...new Set(itemIdsBySection.flat())]
    const isOnSale = (id: string) => {
      const product = getEntityFromTable(products, id)
      return product && isProductActive(product)
    }
    return [SELL_CELL, ...ids.filter(isOnSale)]
  },
)

const connector = connectTo(
  (state, props: OwnProps) => ({
    list: getList(state, props),
    cells: selectRowData(state, props),
    sortOrder: getSortOrderForFeed(state, props.feedType),
    columns: deviceInfo.isIPad ? (state.device.isLandscape ? 4 : 3) : 2,
  }),
  { productListAction },
)

class Grid extends Component<OwnProps & ConnectedProps<typeof connector>> {
  override componentDidMount() {
    this.fetch(true)
  }

  private fetch(refresh: boolean) {
    const { feedType, instanceKey, productInfo, sortOrder, columns } = this.props
    void this.props.productListAction.fetchProducts({
      feedType,
      instanceKey,
      productInfo,
      sortOrder,
      categoryKeys: [],
      limit: INITIAL_NUM_OF_PRODUCTS_FETCHING,
      numberOfColumns: columns,
      refresh,
      refreshNoMatterWhat: refresh,
    })
  }

  private onEndReached = () => {
    if (!this.props.list.failed) this.fetch(false)
  }

  private renderSellCell() {
    return (
      <Touchable hasText style={styles.sell} onPress={() => this.props.onPressSell()}>
        <View style={styles.square} />
        <View style={styles.sellContent}>
          <Icon source={pictureSell} />
          <MFText mfKey={this.props.mfKeySell} maxFontSizeMultiplier={1.5} style={styles.sellTitle} />
        </View>
      </Touchable>
    )
  }

  private renderCell = ({ item: id }: { item: Cell }) => {
    const { selection, columns, onPressListing, onPressShare } = this.props
    return (
      <View style={[styles.cell, { width: `${100 / columns}%` }]}>
        {id === SELL_CELL ? (
          this.renderSellCell()
        ) : (
          <SelectableProductListCell
            productTypedId={id}
            mode={selection ? 'select' : 'view'}
            selected={selection?.includes(id) ?? false}
            onPress={onPressListing}
            onPressShareButton={onPressShare}
          />
        )}
      </View>
    )
  }

  private renderFooter() {
    const { isFetching, failed } = this.props.list
    if (isFetching) return <LoadingIndicator style={styles.spinner} />
    return failed && <FailedState onRetry={() => this.fetch(failed === 'refresh')} />
  }

  override render() {
    const { cells, columns, selection } = this.props
    return (
      <FlatList
        key={columns}
        data={cells}
        extraData={selection}
        numColumns={columns}
        keyExtractor={(id) => id}
        renderItem={this.renderCell}
        windowSize={11}
        removeClippedSubviews={false}
        onEndReachedThreshold={SCREENS_AHEAD}
        onEndReached={this.onEndReached}
        ListFooterComponent={this.renderFooter()}
        style={styles.grid}
        contentContainerStyle={styles.content}
      />
    )
  }
}

/** Listings of mine behind a cell that leads to more. It loads from the first page whenever it mounts. */
export const OwnListingsGrid = connector(Grid)

const styles = StyleSheet.create({
  grid: { backgroundColor: color.placeholder },
  content: { padding: space.xs },
  cell: { padding: space.xs },
  sell: { flexGrow: 1, borderRadius: radius.control, backgroundColor: color.brandSoft },
  square: { aspectRatio: 1 },
  sellContent: {
    position: 'absolute',
    inset: space.m,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
  },
  sellTitle: { ...typography.small, fontWeight: 'bold', textAlign: 'center' },
  spinner: { padding: 20 },
})
