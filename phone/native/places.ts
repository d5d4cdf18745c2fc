import { looksOf } from './animations'
import { ensureLayout } from './layout'
import { complain, setup } from './machine'
import {
  isPartOfText,
  isScroller,
  isText,
  offsetOf,
  type Props,
  screen,
  type View,
  withParents,
} from './views'

export interface Box {
  left: number
  top: number
  width: number
  height: number
}

/** Where a view's inside begins on the screen, and how much it is enlarged there. */
interface Ground {
  x: number
  y: number
  scaleX: number
  scaleY: number
}

const SCREEN: Ground = { x: 0, y: 0, scaleX: 1, scaleY: 1 }
const WHOLE: Box = { left: 0, top: 0, width: setup.width, height: setup.height }

const length = (value: unknown, side: number) =>
  typeof value === 'string' ? (Number.parseFloat(value) / 100) * side : Number(value)

/** How a view's transform moves and enlarges it. Rotations are left out: nothing that can be tapped is turned. */
function transformOf(looks: Props, width: number, height: number) {
  const sum = { scaleX: 1, scaleY: 1, x: 0, y: 0 }
  const steps = Array.isArray(looks.transform) ? (looks.transform as Props[]) : []
  for (const step of steps) {
    for (const [kind, value] of Object.entries(step)) {
      if (kind === 'translateX') sum.x += length(value, width) * sum.scaleX
      if (kind === 'translateY') sum.y += length(value, height) * sum.scaleY
      if (kind === 'scale' || kind === 'scaleX') sum.scaleX *= Number(value)
      if (kind === 'scale' || kind === 'scaleY') sum.scaleY *= Number(value)
      if (!/^(translate[XY]|scale[XY]?|rotate|perspective)$/.test(kind))
        complain('not doubled', `transform ${kind}`)
    }
  }
  return sum
}

/** The view's rectangle on the screen and the ground for its children; nothing while it has no place. */
function placeOn(ground: Ground, view: View, looks = looksOf(view)) {
  const frame = screen.frames.get(view.tag)
  if (!frame || view.props.display === 'none') return null
  const { width, height } = frame
  const own = transformOf(looks, width, height)
  const [scaleX, scaleY] = [ground.scaleX * own.scaleX, ground.scaleY * own.scaleY]
  const x = ground.x + ground.scaleX * (frame.x + own.x + (width / 2) * (1 - own.scaleX))
  const y = ground.y + ground.scaleY * (frame.y + own.y + (height / 2) * (1 - own.scaleY))
  const scrolled = isScroller(view) ? offsetOf(view) : { x: 0, y: 0 }
  const box: Box = {
    left: Math.min(x, x + width * scaleX),
    top: Math.min(y, y + height * scaleY),
    width: Math.abs(width * scaleX),
    height: Math.abs(height * scaleY),
  }
  return { x, y, box, inside: { x: x - scrolled.x * scaleX, y: y - scrolled.y * scaleY, scaleX, scaleY } }
}

/** The views in the order in which they are drawn, the lowest first. */
export const inOrder = (views: View[]) =>
  [...views].sort((a, b) => Number(a.props.zIndex ?? 0) - Number(b.props.zIndex ?? 0))

const clips = (view: View, looks: Props) =>
  looks.overflow === 'hidden' || looks.overflow === 'scroll' || isScroller(view)

const covers = ({ left, top, width, height }: Box, x: number, y: number) =>
  x >= left && x < left + width && y >= top && y < top + height

function hit(view: View, ground: Ground, x: number, y: number): View | null {
  const placed = placeOn(ground, view)
  const { pointerEvents = 'auto' } = view.props
  if (!placed || pointerEvents === 'none') return null
  const isIn = covers(placed.box, x, y)
  if (!isIn && clips(view, view.props)) return null
  if (pointerEvents !== 'box-only' && !isText(view)) {
    for (const child of inOrder(view.children).reverse()) {
      const found = hit(child, placed.inside, x, y)
      if (found) return found
    }
  }
  return isIn && pointerEvents !== 'box-none' ? view : null
}

const topViews = () => [...screen.roots.values()].flatMap(inOrder)

/** The view that a finger touches at this point. */
export function viewAt(x: number, y: number): View | null {
  ensureLayout()
  if (!covers(WHOLE, x, y)) return null
  for (const view of topViews().reverse()) {
    const found = hit(view, SCREEN, x, y)
    if (found) return found
  }
  return null
}

export function placeOf(view: View) {
  ensureLayout()
  let ground = SCREEN
  let placed: ReturnType<typeof placeOn> = null
  for (const part of withParents(view).reverse()) {
    placed = placeOn(ground, part)
    if (!placed) return null
    ground = placed.inside
  }
  return placed && { ...placed.box, left: placed.x, top: placed.y }
}

export interface Seen {
  view: View
  box: Box
  /** The part of the screen on which the view may show. */
  window: Box
  opacity: number
  /** Lies in a layer that takes no touch and is silent, because another is in front. */
  isBehind: boolean
}

const within = (outer: Box, box: Box): Box => {
  const [left, top] = [Math.max(outer.left, box.left), Math.max(outer.top, box.top)]
  const right = Math.min(outer.left + outer.width, box.left + box.width)
  const bottom = Math.min(outer.top + outer.height, box.top + box.height)
  return { left, top, width: right - left, height: bottom - top }
}

/** All views that have a place, parents before their children. */
export function seenViews(): Seen[] {
  ensureLayout()
  const seen: Seen[] = []
  const visit = (view: View, ground: Ground, window: Box, above: number, isBehind: boolean) => {
    const looks = looksOf(view)
    const placed = placeOn(ground, view, looks)
    if (!placed) return
    const opacity = above * Number(looks.opacity ?? 1)
    seen.push({ view, box: placed.box, window, opacity, isBehind })
    if (isText(view)) return
    const { pointerEvents, collapsable, importantForAccessibility } = view.props
    const isSilent = importantForAccessibility === 'no-hide-descendants'
    // `collapsable` tells the app's layers from views that only decorate.
    const isOff = pointerEvents === 'none' && isSilent && collapsable === false
    const inner = clips(view, looks) ? within(window, placed.box) : window
    for (const child of inOrder(view.children))
      if (!isPartOfText(child)) visit(child, placed.inside, inner, opacity, isBehind || isOff)
  }
  for (const view of topViews()) visit(view, SCREEN, WHOLE, 1, false)
  return seen
}
