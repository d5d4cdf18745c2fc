import { animateBy } from './animations'
import { later, pause } from './engine'
import { focusedField } from './fields'
import { ensureLayout, setOnPlaced } from './layout'
import { placeOf } from './places'
import { emitTo, isScroller, offsetOf, screen, type View, withParents } from './views'

interface Offset {
  x: number
  y: number
}

const NOWHERE = { x: 0, y: 0, width: 0, height: 0 }

function sizesOf(scroller: View) {
  const frame = screen.frames.get(scroller.tag) ?? NOWHERE
  const content = scroller.children.find(({ viewName }) => !viewName.includes('RefreshLayout'))
  return { frame, content: (content && screen.frames.get(content.tag)) ?? frame }
}

const clamp = (value: number, most: number) => Math.min(Math.max(0, value || 0), Math.max(0, most))

function eventOf(scroller: View) {
  const { frame, content } = sizesOf(scroller)
  return {
    contentOffset: offsetOf(scroller),
    contentInset: { top: 0, left: 0, bottom: 0, right: 0 },
    contentSize: { width: content.width, height: content.height },
    layoutMeasurement: { width: frame.width, height: frame.height },
    zoomScale: 1,
    velocity: { x: 0, y: 0 },
    responderIgnoreScroll: true,
  }
}

const tell = (scroller: View, ...events: string[]) => {
  for (const event of events) emitTo(scroller, event, eventOf(scroller))
  animateBy(scroller, eventOf(scroller))
}

function move(scroller: View, { x, y }: Offset) {
  ensureLayout()
  const { frame, content } = sizesOf(scroller)
  const before = offsetOf(scroller)
  const after = { x: clamp(x, content.width - frame.width), y: clamp(y, content.height - frame.height) }
  screen.offsets.set(scroller.tag, after)
  return before.x !== after.x || before.y !== after.y
}

/** Scrolls as the app asks for it. */
export function scrollTo(scroller: View, to: Offset, isAnimated: boolean) {
  if (!move(scroller, to)) return
  later(
    () => tell(scroller, 'topScroll', ...(isAnimated ? ['topMomentumScrollEnd'] : [])),
    isAnimated ? 250 : 0,
  )
}

/** A list that gets lower, as it does for the keyboard, keeps the field in sight that has the focus. */
setOnPlaced((before) => {
  const field = focusedField()
  const place = field && placeOf(field)
  if (!place) return
  for (const list of withParents(field).filter(isScroller)) {
    const { height: heightBefore = 0 } = before.get(list.tag) ?? {}
    const { top = 0, height = 0 } = placeOf(list) ?? {}
    const hidden = place.top + place.height - top - height
    const { x, y } = offsetOf(list)
    if (height < heightBefore && hidden > 0) scrollTo(list, { x, y: y + hidden }, false)
  }
})

/** Scrolls as a finger does. */
export async function dragScroller(scroller: View, distance: Offset) {
  const { x, y } = offsetOf(scroller)
  tell(scroller, 'topScrollBeginDrag')
  for (let step = 1; step <= 5; step++) {
    move(scroller, { x: x + (distance.x * step) / 5, y: y + (distance.y * step) / 5 })
    tell(scroller, 'topScroll')
    await pause(16)
  }
  tell(scroller, 'topScrollEndDrag', 'topMomentumScrollEnd')
}
