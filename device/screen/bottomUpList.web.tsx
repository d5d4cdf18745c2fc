import { Component, type CSSProperties, createRef } from 'react'
import type { BottomUpListProps } from './bottomUpList'

const GUESSED_HEIGHT = 48
const FIRST_COUNT = 20
/** How far beyond each edge of the screen rows are drawn, and in which steps that part moves. */
const MARGIN = 900
const STEP = 300
/** Nearer to the bottom than this, a reader follows what arrives. */
const FOLLOWING = 200

// A reversed column scrolls from its bottom edge: what grows above moves nothing, and the keyboard pushes the
// newest row up. Unlike a list turned over, it keeps wheel, keys, selection and reading order the right way round.
const SCROLLER: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'flex',
  flexDirection: 'column-reverse',
  overflow: 'hidden auto',
  overflowAnchor: 'none',
  overscrollBehavior: 'contain',
  outlineOffset: -2,
}
const COLUMN: CSSProperties = { display: 'flex', flexDirection: 'column', flexShrink: 0 }

/** The rows that are drawn, counted from one item on, so that they stay the same when newer ones arrive. */
interface State {
  /** Null for the list's newest. */
  newestId: string | null
  count: number
}

/** A row on the screen, and where its lower edge is. */
type Place = { row: Element; bottom: number } | null

export class BottomUpList<Item extends { id: string }> extends Component<BottomUpListProps<Item>, State> {
  override state: State = { newestId: null, count: FIRST_COUNT }
  private readonly scroller = createRef<HTMLDivElement>()
  private readonly rows = createRef<HTMLUListElement>()
  private readonly heights = new Map<string, number>()
  private start = 0
  private reportedOldest?: string
  private readonly newestAtFirst = this.props.items[0]?.id

  override componentDidMount() {
    this.measure()
    this.moveWindow()
  }

  override getSnapshotBeforeUpdate(): Place {
    const scroller = this.scroller.current
    if (!scroller || -scroller.scrollTop <= FOLLOWING) return null
    const screen = scroller.getBoundingClientRect()
    for (const row of this.rows.current?.children ?? []) {
      const { bottom } = row.getBoundingClientRect()
      if (bottom > screen.top && bottom < screen.bottom + MARGIN) return { row, bottom }
    }
    return null
  }

  override componentDidUpdate(before: BottomUpListProps<Item>, _: State, place: Place) {
    const scroller = this.scroller.current
    if (scroller && place?.row.isConnected) {
      const shift = place.row.getBoundingClientRect().bottom - place.bottom
      // Any write would end a fling.
      if (Math.abs(shift) >= 1) scroller.scrollTop += shift
    } else if (before.items[0]?.id !== this.props.items[0]?.id && this.offset <= FOLLOWING) {
      scroller?.scrollTo(0, 0)
    }
    this.measure()
    this.moveWindow()
  }

  scrollToNewest() {
    this.scroller.current?.scrollTo(0, 0)
    this.moveWindow()
  }

  /** How far the list is scrolled up from its bottom. */
  private get offset() {
    return -(this.scroller.current?.scrollTop ?? 0)
  }

  private heightOf = ({ id }: Item) => this.heights.get(id) ?? GUESSED_HEIGHT

  private measure() {
    for (const row of this.rows.current?.children ?? [])
      this.heights.set(row.getAttribute('data-id') ?? '', row.getBoundingClientRect().height)
  }

  private moveWindow = () => {
    const { items, onOldestReached } = this.props
    const offset = Math.round(this.offset / STEP) * STEP
    const highest = offset + (this.scroller.current?.clientHeight ?? 0) + MARGIN
    let [start, end, edge] = [0, 0, 0]
    for (const item of items) {
      if (edge > highest) break
      edge += this.heightOf(item)
      end++
      if (edge < offset - MARGIN) start = end
    }
    start = Math.max(0, Math.min(start, end - 1))
    const newestId = this.offset > FOLLOWING ? (items[start]?.id ?? null) : null
    const count = Math.max(end - start, FIRST_COUNT)
    if (newestId !== this.state.newestId || count !== this.state.count) this.setState({ newestId, count })

    const oldest = end === items.length ? items.at(-1)?.id : undefined
    const isNews = oldest !== undefined && oldest !== this.reportedOldest
    this.reportedOldest = oldest
    if (isNews) onOldestReached()
  }

  private onScroll = () => {
    this.moveWindow()
    this.props.onScroll(this.offset <= FOLLOWING)
  }

  override render() {
    const { items, renderItem, top, label } = this.props
    const { newestId, count } = this.state
    const found = newestId === null ? 0 : items.findIndex(({ id }) => id === newestId)
    if (found >= 0) this.start = found
    const { start } = this
    const drawn = items.slice(start, start + count)
    const above = Math.max(0, items.length - start - count) * GUESSED_HEIGHT
    // Only what arrives is read out, and no history that is drawn later.
    const arrived = items.findIndex(({ id }) => id === this.newestAtFirst)
    const below = items.slice(0, start).reduce((sum, item) => sum + this.heightOf(item), 0)
    return (
      <section
        ref={this.scroller}
        role="log"
        aria-label={label}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll only what can take the focus
        tabIndex={0}
        style={SCROLLER}
        onScroll={this.onScroll}
      >
        <div style={COLUMN}>
          {top}
          <ul ref={this.rows} style={{ ...COLUMN, margin: 0, padding: `${above}px 0 ${below}px` }}>
            {drawn
              .map((item, index) => (
                <li key={item.id} data-id={item.id} aria-live={start + index < arrived ? undefined : 'off'}>
                  {renderItem(item, start + index)}
                </li>
              ))
              .reverse()}
          </ul>
        </div>
      </section>
    )
  }
}
