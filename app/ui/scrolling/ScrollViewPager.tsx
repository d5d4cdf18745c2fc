import { createRef, PureComponent, type ReactNode } from 'react'
import {
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Platform,
  type PointerEvent,
  ScrollView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { translate } from '../../i18n/translate'
import previousIcon from '../../img/generated/icon_chevron_left.png'
import nextIcon from '../../img/generated/icon_chevron_right.png'
import { IconButton } from '../buttons/IconButton'
import { color, shadow, space } from '../theme'

/** Browsers don't tell when a fling ends; this long without a scroll event counts as its end. */
const SETTLE_MS = 100

const ARROWS = [
  { step: -1, source: previousIcon, mfKeyLabel: 'interface.previous_page', place: { left: space.s } },
  { step: 1, source: nextIcon, mfKeyLabel: 'interface.next_page', place: { right: space.s } },
] as const

interface Props {
  numberOfPages: number
  /** `position` is the page nearest to the scroll offset. */
  renderPage: (place: { page: number; position: number }) => ReactNode
  initialPage?: number
  onPageSelected?: (page: number) => void
  /** Whatever the pages show: they are drawn again only when a property changes. */
  extraData?: unknown
  style?: StyleProp<ViewStyle>
}

interface State {
  width: number
  height: number
  position: number
  /** A mouse cannot swipe, so it gets arrows. */
  isUnderMouse: boolean
}

export class ScrollViewPager extends PureComponent<Props, State> {
  override state: State = { width: 0, height: 0, position: this.props.initialPage ?? 0, isUnderMouse: false }
  private selectedPage = this.state.position
  private settleTimer?: ReturnType<typeof setTimeout>
  private readonly scrollView = createRef<ScrollView>()

  override componentDidUpdate(_props: Props, { width }: State) {
    if (width !== this.state.width) this.alignWithSelectedPage()
  }

  override componentWillUnmount() {
    clearTimeout(this.settleTimer)
  }

  scrollToPage({ page, animated = true }: { page: number; animated?: boolean }) {
    this.scrollView.current?.scrollTo({ x: page * this.state.width, y: 0, animated })
  }

  private alignWithSelectedPage = () => {
    if (this.selectedPage !== 0) this.scrollToPage({ page: this.selectedPage, animated: false })
  }

  private pageAt({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    const nearest = Math.round(nativeEvent.contentOffset.x / this.state.width)
    return Math.max(0, Math.min(nearest, this.props.numberOfPages - 1))
  }

  private settleOn(page: number) {
    if (page === this.selectedPage) return
    this.selectedPage = page
    this.props.onPageSelected?.(page)
  }

  private onLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    // A hidden screen measures as nothing; its pager keeps its place for when it returns.
    if (layout.width > 0) this.setState({ width: layout.width, height: layout.height })
  }

  private onScroll = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
    if (this.state.width === 0) return
    const position = this.pageAt(event)
    this.setState({ position })
    if (Platform.OS !== 'web') return
    clearTimeout(this.settleTimer)
    this.settleTimer = setTimeout(() => this.settleOn(position), SETTLE_MS)
  }

  private onMomentumScrollEnd = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
    if (this.state.width > 0) this.settleOn(this.pageAt(event))
  }

  private onPointerEnter = ({ nativeEvent }: PointerEvent) =>
    this.setState({ isUnderMouse: nativeEvent.pointerType === 'mouse' })

  private onPointerLeave = () => this.setState({ isUnderMouse: false })

  private renderArrows() {
    return ARROWS.map(({ step, place, ...arrow }) => {
      const page = this.state.position + step
      if (page < 0 || page >= this.props.numberOfPages) return null
      return (
        <IconButton
          {...arrow}
          key={step}
          feedback="fade"
          tintColor={color.text}
          style={[styles.arrow, place]}
          onPress={() => this.scrollToPage({ page })}
        />
      )
    })
  }

  override render() {
    const { numberOfPages, renderPage, style } = this.props
    const { width, height, position, isUnderMouse } = this.state
    const pages = Array.from({ length: numberOfPages }, (_, page) => page)
    return (
      <View
        style={style}
        onLayout={this.onLayout}
        onPointerEnter={this.onPointerEnter}
        onPointerLeave={this.onPointerLeave}
      >
        <ScrollView
          ref={this.scrollView}
          horizontal
          pagingEnabled
          tabIndex={0}
          role="group"
          aria-label={translate('interface.pages')}
          style={styles.scrollView}
          showsHorizontalScrollIndicator={false}
          showsVerticalScrollIndicator={false}
          automaticallyAdjustContentInsets={false}
          scrollsToTop={false}
          scrollEventThrottle={16}
          onScroll={this.onScroll}
          onMomentumScrollEnd={this.onMomentumScrollEnd}
          onContentSizeChange={this.alignWithSelectedPage}
        >
          {pages.map((page) => (
            <View key={page} aria-hidden={page !== position} style={[styles.page, { width, height }]}>
              {renderPage({ page, position })}
            </View>
          ))}
        </ScrollView>
        {isUnderMouse && this.renderArrows()}
      </View>
    )
  }
}

const ARROW_SIZE = 36

const styles = StyleSheet.create({
  scrollView: { position: 'absolute', inset: 0, outlineColor: color.focus, outlineOffset: -2 },
  page: { overflow: 'hidden' },
  arrow: {
    position: 'absolute',
    top: '50%',
    marginTop: -ARROW_SIZE / 2,
    width: ARROW_SIZE,
    height: ARROW_SIZE,
    backgroundColor: color.surface,
    ...shadow,
  },
})
