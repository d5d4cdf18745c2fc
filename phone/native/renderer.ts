import { setOwnProps } from './animations'
import { later } from './engine'
import { blurField, focusField, setFieldText } from './fields'
import { ensureLayout } from './layout'
import { placeOf } from './places'
import { scrollTo } from './scrolling'
import { isField, isScroller, type Props, screen, setDispatch, type View, viewOf } from './views'

/** A view's properties after a change, in which null takes one away. */
const changed = (props: Props, changes: Props | null = {}) =>
  Object.fromEntries(
    Object.entries({ ...props, ...changes }).filter(([, value]) => value !== null && value !== undefined),
  )

type Tell = (...numbers: number[]) => void

function measure(view: View, tell: Tell) {
  const place = placeOf(view)
  const frame = screen.frames.get(view.tag)
  if (place && frame) tell(frame.x, frame.y, frame.width, frame.height, place.left, place.top)
  else tell(0, 0, 0, 0, 0, 0)
}

function command(view: View, name: string, args: unknown[]) {
  if (isScroller(view)) {
    const [x, y, isAnimated] = name === 'scrollToEnd' ? [Infinity, Infinity, args[0]] : args
    scrollTo(view, { x: Number(x), y: Number(y) }, Boolean(isAnimated))
  } else if (isField(view)) {
    if (name === 'focus') focusField(view)
    if (name === 'blur') blurField(view)
    if (name === 'setTextAndSelection' && typeof args[1] === 'string') setFieldText(view, args[1])
  }
}

let priority = 32

/** React asks which kind of event it works on: a tap is dealt with at once. */
export function asTap(work: () => void) {
  priority = 2
  work()
  priority = 32
}

/** What React draws through. */
export const renderer = {
  createNode: (tag: number, viewName: string, rootTag: number, props: Props, handle: unknown): View => ({
    ...{ tag, viewName, rootTag, handle },
    props: changed(props),
    children: [],
  }),
  cloneNode: (view: View): View => ({ ...view, children: [...view.children] }),
  cloneNodeWithNewChildren: (view: View): View => ({ ...view, children: [] }),
  cloneNodeWithNewProps: (view: View, props: Props): View => ({
    ...view,
    children: [...view.children],
    props: changed(view.props, props),
  }),
  cloneNodeWithNewChildrenAndProps: (view: View, props: Props): View => ({
    ...view,
    children: [],
    props: changed(view.props, props),
  }),
  createChildSet: (): View[] => [],
  appendChild(parent: View, child: View) {
    parent.children.push(child)
    return parent
  },
  appendChildToSet: (set: View[], child: View) => void set.push(child),
  completeRoot(rootTag: number, children: View[]) {
    screen.roots.set(rootTag, children)
    if (!screen.isStale) later(ensureLayout)
    screen.isStale = true
  },
  registerEventHandler: setDispatch,
  measure,
  measureInWindow: (view: View, tell: Tell) =>
    measure(view, (_x, _y, width = 0, height = 0, left = 0, top = 0) => tell(left, top, width, height)),
  measureLayout(view: View, relative: View, onFail: () => void, tell: Tell) {
    const [place, from] = [placeOf(view), placeOf(relative)]
    if (place && from) tell(place.left - from.left, place.top - from.top, place.width, place.height)
    else onFail()
  },
  getBoundingClientRect(view: View) {
    const { left, top, width, height } = placeOf(view) ?? { left: 0, top: 0, width: 0, height: 0 }
    return [left, top, width, height]
  },
  dispatchCommand: command,
  setNativeProps: setOwnProps,
  sendAccessibilityEvent() {},
  findShadowNodeByTag_DEPRECATED: viewOf,
  setIsJSResponder() {},
  configureNextLayoutAnimation: (_config: unknown, done?: () => void) => done?.(),
  unstable_DefaultEventPriority: 32,
  unstable_DiscreteEventPriority: 2,
  unstable_ContinuousEventPriority: 8,
  unstable_IdleEventPriority: 268435456,
  unstable_getCurrentEventPriority: () => priority,
}
