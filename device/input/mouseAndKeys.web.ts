import { dragSideways } from './dragSideways.web'
import type * as Declared from './mouseAndKeys'

/** Only the focus moves: a tab may ask for a login or open a form, so it takes Enter to select one. */
function moveAlongTabs(event: KeyboardEvent) {
  const { target, key } = event
  if (!(target instanceof HTMLElement) || event.altKey || event.metaKey) return
  const row = target.closest('[role=tablist]')
  const tabs = [...(row?.querySelectorAll<HTMLElement>('[role=tab]:not([aria-disabled=true])') ?? [])]
  const index = tabs.indexOf(target)
  const next = { ArrowLeft: index - 1, ArrowRight: index + 1, Home: 0, End: -1 }[key]
  if (index < 0 || next === undefined) return
  event.preventDefault()
  tabs.at(next % tabs.length)?.focus()
}

/** A mouse that has come this far since it was pressed was swiping. */
const SWIPE = 40

let pressed: PointerEvent | undefined

/** What a swipe moves follows the mouse, so the browser would click the control on which it began. */
function dropClickAfterSwipe(click: MouseEvent) {
  if (pressed?.pointerType !== 'mouse' || click.detail === 0) return
  const way = Math.hypot(click.clientX - pressed.clientX, click.clientY - pressed.clientY)
  pressed = undefined
  if (way > SWIPE) click.stopPropagation()
}

/** The second half of a double click often lands on a waiting layer, and would select the whole page that follows. */
function selectOnlyText(down: MouseEvent) {
  const { target, detail } = down
  if (detail < 2 || !(target instanceof Element) || target.matches('input, textarea')) return
  if (![...target.childNodes].some((child) => child instanceof Text)) down.preventDefault()
}

function onPointerDown(down: PointerEvent) {
  pressed = down
  dragSideways(down)
}

export const supportMouseAndKeys: typeof Declared.supportMouseAndKeys = () => {
  addEventListener('pointerdown', onPointerDown, true)
  addEventListener('mousedown', selectOnlyText, true)
  addEventListener('click', dropClickAfterSwipe, true)
  addEventListener('keydown', moveAlongTabs, true)
}

export const isSendKey: typeof Declared.isSendKey = (press) =>
  press instanceof KeyboardEvent &&
  press.key === 'Enter' &&
  !press.shiftKey &&
  !press.isComposing &&
  matchMedia('(hover: hover) and (pointer: fine)').matches
