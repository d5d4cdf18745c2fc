import { emitDevice, pause } from './engine'
import { fieldText, focusField, hideKeyboard } from './fields'
import { changeAppState, outside } from './person'
import { placeOf, seenViews, viewAt } from './places'
import { asTap } from './renderer'
import { dragScroller } from './scrolling'
import { textIn } from './text'
import { emitTo, isField, isText, type View, withParents } from './views'

export type Wanted = string | { source: string; flags: string }

export const contentOf = (view: View) => (isText(view) ? textIn(view) : isField(view) ? fieldText(view) : '')

/** What an empty field asks for. */
export const hintOf = ({ props }: View) => String(props.placeholder ?? '')

const labelOf = ({ props }: View) => String(props['aria-label'] ?? props.accessibilityLabel ?? '')

const isWithin = (view: View, { tag }: View) => withParents(view).some((one) => one.tag === tag)
const isOff = ({ props }: View) => (props.accessibilityState as { disabled?: boolean } | undefined)?.disabled

/** The controls with this text, label or hint that a finger would reach, and how each is pressed. */
export function findReachable(wanted: Wanted): { press(ms?: number): unknown }[] {
  const matches = (text: unknown) =>
    typeof wanted === 'string'
      ? text === wanted
      : typeof text === 'string' && new RegExp(wanted.source, wanted.flags).test(text)
  // An alert of the system covers the app.
  if (outside.alert) return outside.alert.buttons.filter(({ text }) => matches(text))
  return seenViews().flatMap(({ view, box, opacity }) => {
    if (opacity < 0.01 || box.width === 0 || box.height === 0) return []
    if (![contentOf(view), labelOf(view), hintOf(view)].some(matches)) return []
    const [x, y] = [box.left + box.width / 2, box.top + box.height / 2]
    // Icons and texts may lie in front of what has the label.
    const top = viewAt(x, y)
    const isReached = top && (isWithin(top, view) || isWithin(view, top)) && !withParents(view).some(isOff)
    return isReached ? [{ press: (ms?: number) => tap(x, y, ms) }] : []
  })
}

function touch(event: string, view: View, x: number, y: number) {
  const place = placeOf(view)
  const one = {
    identifier: 1,
    target: view.tag,
    pageX: x,
    pageY: y,
    locationX: x - (place?.left ?? 0),
    locationY: y - (place?.top ?? 0),
    timestamp: Date.now(),
  }
  asTap(() =>
    emitTo(view, event, { ...one, touches: event === 'topTouchEnd' ? [] : [one], changedTouches: [one] }),
  )
}

async function tap(x: number, y: number, ms = 30) {
  const view = viewAt(x, y)
  if (!view) return
  touch('topTouchStart', view, x, y)
  await pause(ms)
  touch('topTouchEnd', view, x, y)
  if (isField(view)) focusField(view)
}

/** Drags the tallest list that a finger reaches. */
export async function scrollDown(points: number) {
  const [highest] = seenViews()
    .filter(({ view, box }) => {
      const top = viewAt(box.left + box.width / 2, box.top + box.height / 2)
      return view.viewName === 'RCTScrollView' && top && isWithin(top, view)
    })
    .sort((a, b) => b.box.height - a.box.height)
  if (highest) await dragScroller(highest.view, { x: 0, y: points })
}

/**
 * Presses the phone's back button. An alert and the keyboard belong to the system, which closes them without asking the
 * app.
 */
export function pressBack() {
  if (outside.alert) return outside.alert.cancelable && outside.alert.dismiss()
  if (!hideKeyboard()) emitDevice('hardwareBackPress')
}

/** A link elsewhere brings the app to the front, which hears of the link first. */
export function openLink(url: string) {
  emitDevice('url', { url })
  if (outside.appState !== 'active') changeAppState('active')
}

/** Another app comes to the front. */
export const putAway = () => changeAppState('background')
export const takeOut = () => changeAppState('active')
