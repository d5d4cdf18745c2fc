import { Component, type RefObject } from 'react'
import type { Subscription } from '../../../device/core/emitter'
import { store } from '../../store/currentStore'
import { getEntityFromTable, getEntityTable } from '../../store/entities/entitySelectors'
import { eventBus } from '../../store/eventBus'
import { ACTION_ITEM_UPDATED, ACTION_PRODUCT_LIKE_STATE_CHANGED } from '../../store/eventNames'
import { countItems, DUMMY_FETCH_STATE, type ProductListFetchState } from '../lists/productListFetchState'
import { type CellRecord, MUTUAL_AIDS_COVER, makeProductCellRecord } from './productCellRecord'
import { type GridProps, TLNProductList } from './TLNProductList'

const VIEWABILITY = {
  viewabilityConfigItemVisiblePercentThreshold: 50,
  viewabilityConfigMinimumViewMilli: 500,
  viewabilityConfigWaitForInteraction: true,
}

interface Props extends Omit<GridProps, keyof typeof VIEWABILITY> {
  /** The list to show. */
  fetchState: ProductListFetchState
  /** A row of mutual-aid posts ends with their cover; a grid starts with it. */
  hasCover: boolean
  gridRef: RefObject<TLNProductList | null>
}

/** Keeps the grid in step with a list's state. It sends new cells only, and a change of one listing as one cell. */
export class ProductListView extends Component<Props> {
  private subscriptions: Subscription[] = []
  private listings = getEntityTable(store.getState(), 'product')

  override componentDidMount() {
    this.subscriptions = [
      eventBus.addListener(ACTION_PRODUCT_LIKE_STATE_CHANGED, this.updateListing),
      eventBus.addListener(ACTION_ITEM_UPDATED, this.updateListing),
      { remove: store.subscribe(this.followSales) },
    ]
    this.refill()
  }

  override componentDidUpdate({ fetchState: before }: Props) {
    if (this.props.fetchState.refreshedAt === before.refreshedAt) this.appendBeyond(before)
    else this.refill()
  }

  override componentWillUnmount() {
    for (const subscription of this.subscriptions) subscription.remove()
  }

  private cellAt(productTypedId: string, section: number, index: number) {
    const { fetchState, shouldHideBoostButton } = this.props
    const isPromoted = fetchState.promotedProductsIndexBySection[section]?.[index]
    return makeProductCellRecord(store.getState(), productTypedId, { isPromoted, shouldHideBoostButton })
  }

  private refill() {
    this.props.gridRef.current?.clearProducts()
    this.appendBeyond(DUMMY_FETCH_STATE)
  }

  private appendBeyond(shown: ProductListFetchState) {
    const { fetchState, hasCover, horizontal, gridRef } = this.props
    fetchState.itemIdsBySection.forEach((ids, section) => {
      const from = countItems(shown, section)
      const cells: CellRecord[] = ids.slice(from).map((id, step) => this.cellAt(id, section, from + step))
      if (cells.length === 0) return
      if (hasCover && from === 0) cells[horizontal ? 'push' : 'unshift'](MUTUAL_AIDS_COVER)
      gridRef.current?.[section === 0 ? 'appendProducts' : 'appendMyFriendsProducts'](cells)
    })
  }

  private updateListing = (productTypedId: string) => {
    const { fetchState, hasCover, gridRef } = this.props
    // Posts are neither liked nor edited here, and the cover shifts their places.
    if (hasCover) return
    fetchState.itemIdsBySection.forEach((ids, section) => {
      ids.forEach((id, index) => {
        if (id === productTypedId)
          gridRef.current?.updateOneProduct(this.cellAt(id, section, index), section, index)
      })
    })
  }

  /** A deal goes on in a chat while the grid that led there waits below. */
  private followSales = () => {
    const before = this.listings
    this.listings = getEntityTable(store.getState(), 'product')
    if (this.listings === before) return
    for (const id of this.props.fetchState.itemIdsBySection.flat()) {
      const now = getEntityFromTable(this.listings, id)
      if (now && now.product_status !== getEntityFromTable(before, id)?.product_status) this.updateListing(id)
    }
  }

  private onCellPress: GridProps['onCellPress'] = (event) => {
    this.props.onCellPress?.(event)
    this.props.gridRef.current?.resetCellsOpacity()
  }

  override render() {
    const { fetchState: _list, hasCover: _cover, gridRef, ...gridProps } = this.props
    return <TLNProductList ref={gridRef} {...VIEWABILITY} {...gridProps} onCellPress={this.onCellPress} />
  }
}
