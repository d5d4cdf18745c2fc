import { Children, cloneElement, createRef, isValidElement, PureComponent, type ReactNode } from 'react'
import {
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Platform,
  ScrollView,
  type ScrollViewProps,
  StyleSheet,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native'
import { NO_ID } from '../../../contract/values'
import { focusFirstControl } from '../../../device/input/mouseAndKeys'
import { drawNow } from '../../../device/screen/drawNow'
import { PullToRefresh } from '../../ui/scrolling/PullToRefresh'
import { Skeleton } from '../../ui/states/Skeleton'
import type { IndexPath, ProductListFetchState } from '../lists/productListFetchState'
import { cellsBetween, lengthOf, placeOf, positionsOf, type Range, type Size, shapeOf } from './gridGeometry'
import { bandHeight, lineHeight } from './InfoBand'
import { type CellEvents, ProductCell } from './ProductCell'
import { Slots } from './Slots'
import { CellBones, type PlaceholderType, SpecialCell } from './specialCells'
import { Viewability } from './Viewability'

type SupplementProps = ViewProps & {
  /** The header or footer belongs to section 1. */
  forMyFriendsProducts?: boolean
}

export const TLNProductListHeader = ({ forMyFriendsProducts: _, ...box }: SupplementProps) => (
  <View {...box} />
)
export const TLNProductListFooter = ({ forMyFriendsProducts: _, ...box }: SupplementProps) => (
  <View {...box} />
)

export type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>

type ScrollerProps = Pick<
  ScrollViewProps,
  | 'scrollEnabled'
  | 'onScroll'
  | 'onScrollBeginDrag'
  | 'onScrollEndDrag'
  | 'onMomentumScrollBegin'
  | 'onMomentumScrollEnd'
  | 'onScrollAnimationEnd'
>

export interface GridProps extends CellEvents, ScrollerProps {
  fetchState: ProductListFetchState
  /** A row of mutual-aid posts ends with their cover; a grid starts with it. */
  hasCover: boolean
  horizontal?: boolean
  numberOfColumns: number
  numberOfSections: number
  cellSpacing: number
  containerBottomPadding?: number
  initialScrollOffsetY?: number
  placeholderType: PlaceholderType
  shouldPrependPlaceHolder?: boolean
  shouldAppendPlaceHolder?: boolean
  shouldHideBoostButton?: boolean
  shouldFetchFromRemote: boolean
  /** Shapes of cells stand in while section 0 has none. */
  isLoading?: boolean
  refreshing?: boolean
  refreshingDisabled?: boolean
  /** A header has a scroller of its own, which keeps its touches. */
  hasHorizontalScrollInHeader?: boolean
  /** Stands between the first header and the cells, and stays in sight `stickyHeaderHeight` below the top. */
  floatingBar?: ReactNode
  stickyHeaderHeight?: number
  /** The first header can be scrolled away, however few cells follow it. */
  canLeaveHeader?: boolean
  onEndReachedThreshold: number
  onPlaceholderCellPress?(event: { type?: 'close' }): void
  onListContentSizeChange?(size: Size): void
  onListEndReach?(): void
  onListRefresh?(): void
  onViewableItemsChanged?(event: { viewableItems: IndexPath[] }): void
  /** A `TLNProductListHeader` and a `TLNProductListFooter` for each section. */
  children?: ReactNode
}

type Section = 0 | 1
type Supplement = `${'header' | 'footer'}${Section}` | 'bar'

interface State {
  frame: Size
  /** Along the direction of scrolling. */
  lengths: Record<Supplement, number>
  /** The stretch of the content whose cells are drawn. */
  drawnFrom: number
  drawnTo: number
  /** The list moves too fast for anybody to look at it. */
  isRacing: boolean
}

const SECTIONS = [0, 1] as const
/** How much is drawn beyond each edge, in screens: what the next frames, or the Tab key, may reach. */
const LOOK_AHEAD = 0.75
const SETTLE_MS = 120
/** A cell counts as seen when half of it has been in view for so long, after a first touch of the list. */
const SEEN_SHARE = 0.5
const SEEN_MS = 500
const IN_BROWSER = Platform.OS === 'web'

/**
 * The grid of every list of listings. All cells have one size, so it knows where each stands without drawing it,
 * and draws only those near the screen.
 */
export class TLNProductList extends PureComponent<GridProps, State> {
  override state: State = {
    frame: { width: 0, height: 0 },
    lengths: { header0: 0, bar: 0, footer0: 0, header1: 0, footer1: 0 },
    drawnFrom: 0,
    drawnTo: 0,
    isRacing: false,
  }

  private readonly scroller = createRef<ScrollView>()
  private readonly nearCells = createRef<View>()
  private readonly slots = [new Slots(), new Slots()] as const
  private offset = 0
  private offsetToRestore = this.props.initialScrollOffsetY ?? 0
  private hasInteracted = false
  /** The end is reported once for each set of cells, and again after scrolling away from it. */
  private endReportedFor: ProductListFetchState['itemIdsBySection'] | null = null
  private settleTimer?: ReturnType<typeof setTimeout>
  private readonly viewability = new Viewability(SEEN_MS, (viewableItems) =>
    this.props.onViewableItemsChanged?.({ viewableItems }),
  )

  // Commands

  focusFirst() {
    focusFirstControl(this.nearCells.current)
  }

  scrollTo(x: number, y: number, animated: boolean) {
    this.scroller.current?.scrollTo({ x, y, animated })
  }

  /** Goes back to the first cell when it lies above the screen. */
  scrollBackToCells() {
    if (this.offset > this.offsetOfCells) this.scrollTo(0, this.offsetOfCells, false)
  }

  /** The row of section 0 that stands first below the floating bar. */
  get topRow(): number {
    return Math.max(0, Math.round((this.offset - this.state.lengths.header0) / this.shape.pitch))
  }

  // Where things stand

  private get shape() {
    const { hasCover, horizontal = false, numberOfColumns, cellSpacing } = this.props
    const band = hasCover ? lineHeight() : bandHeight()
    return shapeOf(this.state.frame, horizontal, numberOfColumns, cellSpacing, band)
  }

  private get offsetOfCells() {
    return Math.max(this.state.lengths.header0 - (this.props.stickyHeaderHeight ?? 0), 0)
  }

  private along = ({ width, height }: Size) => (this.props.horizontal ? width : height)

  private idsOf = (section: Section) => this.props.fetchState.itemIdsBySection[section] ?? []

  /** Whether a cell that is no listing stands before or behind the listings. */
  private hasSpecial(section: Section, place: 'before' | 'behind') {
    const { hasCover, horizontal, shouldPrependPlaceHolder, shouldAppendPlaceHolder } = this.props
    if (section !== 0) return false
    if (hasCover) return this.idsOf(0).length > 0 && Boolean(horizontal) === (place === 'behind')
    return Boolean(place === 'before' ? shouldPrependPlaceHolder : shouldAppendPlaceHolder)
  }

  private leadOf = (section: Section) => Number(this.hasSpecial(section, 'before'))

  private countOf = (section: Section) =>
    this.leadOf(section) + this.idsOf(section).length + Number(this.hasSpecial(section, 'behind'))

  private startOf(section: Section): number {
    const { header0, bar, footer0, header1 } = this.state.lengths
    const first = header0 + (this.props.floatingBar ? bar - (this.props.stickyHeaderHeight ?? 0) : 0)
    return section === 0 ? first : first + lengthOf(this.shape, this.countOf(0)) + footer0 + header1
  }

  private rangeOf(section: Section, from: number, to: number, share?: number): Range {
    const start = this.startOf(section)
    return cellsBetween(this.shape, this.countOf(section), from - start, to - start, share)
  }

  /** Follows the offset: what to draw, what is being seen, and whether the end is near. */
  private look(isRacing = false) {
    const { frame } = this.state
    if (frame.width === 0 || frame.height === 0) return
    const screen = this.along(frame)
    const { pitch } = this.shape
    // The drawn part begins at a whole line and always has the same number of lines. So most scroll events change
    // nothing, and each new line replaces an old one.
    const margin = isRacing ? 0 : screen * LOOK_AHEAD
    const drawnFrom = Math.floor((this.offset - margin) / pitch) * pitch
    this.setState({ isRacing, drawnFrom, drawnTo: drawnFrom + screen + 2 * margin + pitch })
    if (this.hasInteracted)
      this.viewability.see(SECTIONS.flatMap((section) => this.pathsInView(section, screen)))

    const { itemIdsBySection: ids } = this.props.fetchState
    const end = this.startOf(1) + lengthOf(this.shape, this.countOf(1))
    const isNearEnd = end - this.offset - screen <= this.props.onEndReachedThreshold
    const isNews = isNearEnd && this.endReportedFor !== ids && ids.some(({ length }) => length > 0)
    this.endReportedFor = isNearEnd ? ids : null
    if (isNews) this.props.onListEndReach?.()
  }

  private pathsInView(section: Section, screen: number): IndexPath[] {
    return positionsOf(this.rangeOf(section, this.offset, this.offset + screen, SEEN_SHARE))
      .map((position) => ({ section, item: position - this.leadOf(section) }))
      .filter(({ item }) => this.idsOf(section)[item])
  }

  override componentDidUpdate({ fetchState: listBefore }: GridProps, before: State) {
    const { frame, lengths } = this.state
    const { itemIdsBySection, refreshedAt } = this.props.fetchState
    if (refreshedAt !== listBefore.refreshedAt) this.viewability.forget()
    const isSameList = itemIdsBySection === listBefore.itemIdsBySection
    if (isSameList && frame === before.frame && lengths === before.lengths) return
    if (this.offsetToRestore > 0 && frame.height > 0 && this.idsOf(0).length > 0) {
      this.scrollTo(0, this.offsetToRestore, false)
      this.offsetToRestore = 0
    }
    this.look()
  }

  override componentWillUnmount() {
    clearTimeout(this.settleTimer)
    this.viewability.forget()
  }

  private onScroll = (event: ScrollEvent) => {
    const { x, y } = event.nativeEvent.contentOffset
    const offset = this.props.horizontal ? x : y
    // After a jump beyond the drawn cells the screen must be filled at once, and drawing ahead would be in vain.
    const isRacing = Math.abs(offset - this.offset) > this.along(this.state.frame) * LOOK_AHEAD
    this.offset = offset
    this.hasInteracted = true
    clearTimeout(this.settleTimer)
    if (isRacing) {
      drawNow(() => this.look(true))
      this.settleTimer = setTimeout(() => this.look(), SETTLE_MS)
    } else this.look()
    this.props.onScroll?.(event)
  }

  /** A hidden screen measures nothing; its cells stay as they are. */
  private setFrame(side: keyof Size, length: number) {
    if (length === 0 || length === this.state.frame[side]) return
    this.setState(({ frame }) => ({ frame: { ...frame, [side]: length } }))
  }

  private onLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    const side = this.props.horizontal ? 'width' : 'height'
    this.setFrame(side, layout[side])
  }

  /** Across the direction of scrolling the content is measured, since a scroll bar may take some of the room. */
  private onContentSizeChange = (width: number, height: number) => {
    if (this.props.horizontal) this.setFrame('height', height)
    else this.setFrame('width', width)
    this.props.onListContentSizeChange?.({ width, height })
  }

  private measure =
    (part: Supplement) =>
    ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
      this.setState(({ lengths }) => ({ lengths: { ...lengths, [part]: this.along(layout) } }))

  private isAtTop = () => this.offset <= 0

  private onTap() {
    this.hasInteracted = true
    this.look()
  }

  private readonly cellEvents: CellEvents = {
    onCellPress: (event) => {
      this.onTap()
      return this.props.onCellPress?.(event)
    },
    onCellLikeButtonPress: (event) => {
      this.onTap()
      return this.props.onCellLikeButtonPress?.(event)
    },
    onCellShareButtonPress: (event) => this.props.onCellShareButtonPress?.(event),
    onCellBoostButtonPress: (event) => this.props.onCellBoostButtonPress?.(event),
    onCellPinch: () => this.props.onCellPinch?.(),
  }

  private renderCell(section: Section, position: number, slot: number) {
    const { hasCover, fetchState, placeholderType, shouldFetchFromRemote, shouldHideBoostButton } = this.props
    const { shape } = this
    const item = position - this.leadOf(section)
    const productTypedId = this.idsOf(section)[item]
    const place = placeOf(shape, position)
    if (productTypedId) {
      return (
        <ProductCell
          key={slot}
          {...place}
          productTypedId={productTypedId}
          isPromoted={fetchState.promotedProductsIndexBySection[section]?.[item] ?? false}
          section={section}
          width={shape.cell.width}
          isFleeting={this.state.isRacing}
          shouldFetchFromRemote={shouldFetchFromRemote}
          shouldHideBoostButton={Boolean(shouldHideBoostButton)}
          events={this.cellEvents}
        />
      )
    }
    const frame = { ...place, ...shape.cell }
    if (hasCover) {
      const $type = 'mutual-aids-cover'
      const onPress = () => this.props.onCellPress?.({ id: NO_ID, section, $type })
      return <SpecialCell key={slot} kind={$type} frame={frame} onPress={onPress} />
    }
    const press = (type?: 'close') => () => this.props.onPlaceholderCellPress?.({ type })
    const onClose = placeholderType === 'team' ? press('close') : undefined
    return <SpecialCell key={slot} kind={placeholderType} frame={frame} onPress={press()} onClose={onClose} />
  }

  private sizeFor(count: number): ViewStyle {
    return { [this.props.horizontal ? 'width' : 'height']: lengthOf(this.shape, count) }
  }

  private renderSkeleton() {
    const { shape } = this
    const screenful = cellsBetween(
      shape,
      Infinity,
      0,
      shape.cell.width > 0 ? this.along(this.state.frame) : -1,
    )
    return (
      <Skeleton style={this.sizeFor(screenful.end)}>
        {positionsOf(screenful).map((position) => (
          <CellBones key={position} frame={{ ...placeOf(shape, position), ...shape.cell }} />
        ))}
      </Skeleton>
    )
  }

  private renderCells(section: Section) {
    const { drawnFrom, drawnTo } = this.state
    const count = this.countOf(section)
    if (section === 0 && count === 0 && this.props.isLoading) return this.renderSkeleton()
    const drawn = drawnTo > drawnFrom ? positionsOf(this.rangeOf(section, drawnFrom, drawnTo)) : []
    return (
      <View ref={section === 0 ? this.nearCells : undefined} style={this.sizeFor(count)}>
        {this.slots[section]
          .assign(drawn)
          .map(([position, slot]) => this.renderCell(section, position, slot))}
      </View>
    )
  }

  private renderSupplement(kind: 'header' | 'footer', section: Section) {
    const { children, numberOfSections } = this.props
    const type = kind === 'header' ? TLNProductListHeader : TLNProductListFooter
    const onLayout = this.measure(`${kind}${section}`)
    const given = Children.toArray(children)
      .filter(isValidElement<SupplementProps>)
      .find((child) => child.type === type && Number(Boolean(child.props.forMyFriendsProducts)) === section)
    return given && section < numberOfSections ? (
      cloneElement(given, { onLayout })
    ) : (
      <View onLayout={onLayout} />
    )
  }

  override render() {
    const {
      horizontal,
      floatingBar,
      stickyHeaderHeight = 0,
      refreshingDisabled,
      onListRefresh,
      ...props
    } = this.props
    const barStyle = [styles.bar, { marginTop: -stickyHeaderHeight, paddingTop: stickyHeaderHeight }]
    const minHeight = props.canLeaveHeader ? this.offsetOfCells + this.state.frame.height : undefined
    const pull = onListRefresh && !refreshingDisabled && (
      <PullToRefresh
        refreshing={Boolean(props.refreshing)}
        isAtTop={this.isAtTop}
        onRefresh={onListRefresh}
      />
    )
    return (
      <ScrollView
        ref={this.scroller}
        testID={this.props.horizontal ? 'product-row' : 'product-grid'}
        role={horizontal ? 'toolbar' : undefined}
        horizontal={horizontal}
        style={styles.scroller}
        contentContainerStyle={{ flexGrow: 1, minHeight, paddingBottom: props.containerBottomPadding }}
        showsHorizontalScrollIndicator={false}
        scrollEnabled={props.scrollEnabled}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        nestedScrollEnabled={props.hasHorizontalScrollInHeader}
        scrollEventThrottle={1}
        stickyHeaderIndices={floatingBar && !IN_BROWSER ? [1] : undefined}
        refreshControl={pull || undefined}
        onLayout={this.onLayout}
        onContentSizeChange={this.onContentSizeChange}
        onScroll={this.onScroll}
        onScrollBeginDrag={props.onScrollBeginDrag}
        onScrollEndDrag={props.onScrollEndDrag}
        onMomentumScrollBegin={props.onMomentumScrollBegin}
        onMomentumScrollEnd={props.onMomentumScrollEnd}
        onScrollAnimationEnd={props.onScrollAnimationEnd}
      >
        {this.renderSupplement('header', 0)}
        {floatingBar && (
          <View style={barStyle} onLayout={this.measure('bar')}>
            {floatingBar}
          </View>
        )}
        {this.renderCells(0)}
        {this.renderSupplement('footer', 0)}
        {this.renderSupplement('header', 1)}
        {this.renderCells(1)}
        {this.renderSupplement('footer', 1)}
      </ScrollView>
    )
  }
}

// The scroll view's own sticky wrapper would swallow the touches in the room above the bar. Neither of these
// browser styles is known to React Native's types.
const stickInBrowser: object | false = IN_BROWSER && { position: 'sticky', top: 0 }
const keepOffsetInBrowser: object | false = IN_BROWSER && { overflowAnchor: 'none' }

const styles = StyleSheet.create({
  scroller: { flex: 1, ...keepOffsetInBrowser },
  bar: { zIndex: 1, pointerEvents: 'box-none', ...stickInBrowser },
})
