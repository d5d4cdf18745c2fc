import { dragSideways } from './dragSideways.web'
import type * as Declared from './mouseAndKeys'

/** Each of these groups is one stop of Tab, with arrow keys to move between its controls. */
const GROUPS = '[role=tablist], [role=radiogroup], [role=toolbar]'
const CONTROLS = ':is(button, a[href], [tabindex="0"]):not(:disabled, [aria-disabled=true])'
const CHOSEN = '[aria-selected=true], [aria-checked=true]'

/** The group that an element belongs to. There is none in a dialog, which moves the focus itself. */
const groupAround = (element: EventTarget | null) =>
  element instanceof Element && !element.closest('[aria-modal=true]') ? element.closest(GROUPS) : null

const controlsOf = (group: Element) => [...group.querySelectorAll<HTMLElement>(CONTROLS)]

/** Only the focus moves: a tab may ask for a login or open a form, so it takes Enter to select one. */
function moveInGroup(event: KeyboardEvent, group: Element) {
  const controls = controlsOf(group)
  const index = controls.indexOf(event.target as HTMLElement)
  const upAndDown = group.matches('[role=radiogroup]') && { ArrowUp: index - 1, ArrowDown: index + 1 }
  const places = { ArrowLeft: index - 1, ArrowRight: index + 1, Home: 0, End: -1, ...upAndDown }
  const next = new Map(Object.entries(places)).get(event.key)
  if (index < 0 || next === undefined) return
  event.preventDefault()
  controls.at(next % controls.length)?.focus()
}

/** True from the press of Tab until the browser has moved the focus, which it does right after the key's event. */
let isTabbing = false

/**
 * Takes a group out of the tab order for this one step, so that Tab leads out of it. The group itself too: a browser
 * would stop at one that scrolls.
 */
function leaveGroup(group: Element) {
  for (const part of [group, ...controlsOf(group)]) {
    const before = part.getAttribute('tabindex')
    part.setAttribute('tabindex', '-1')
    setTimeout(() =>
      before === null ? part.removeAttribute('tabindex') : part.setAttribute('tabindex', before),
    )
  }
}

function onKeyDown(event: KeyboardEvent) {
  if (event.altKey || event.metaKey || event.ctrlKey) return
  const group = groupAround(event.target)
  if (event.key === 'Tab') {
    isTabbing = true
    setTimeout(() => {
      isTabbing = false
    })
    if (group) leaveGroup(group)
  } else if (group) moveInGroup(event, group)
}

/** Tab enters a group at its chosen control, else at its first one, from whichever side it comes. */
function enterGroup({ target, relatedTarget }: FocusEvent) {
  const group = isTabbing && groupAround(target)
  if (!group || group.contains(relatedTarget as Node | null)) return
  const controls = controlsOf(group)
  const entrance = controls.find((control) => control.matches(CHOSEN)) ?? controls[0]
  entrance?.focus()
}

/** A mouse that has come this far since it was pressed was swiping. */
const SWIPE = 40

let pressed: PointerEvent | undefined

/** What is swiped stays under the mouse, so the browser would take the end of a swipe for a click on it. */
function dropClickAfterSwipe(click: MouseEvent) {
  if (pressed?.pointerType !== 'mouse' || click.detail === 0) return
  const way = Math.hypot(click.clientX - pressed.clientX, click.clientY - pressed.clientY)
  pressed = undefined
  if (way > SWIPE) click.stopPropagation()
}

/**
 * A double click beside a text selects the text that follows. On an empty layer, such as one that shows a spinner, it
 * would select the whole page.
 */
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
  addEventListener('keydown', onKeyDown, true)
  addEventListener('focusin', enterGroup)
}

const isOnComputer = () => matchMedia('(hover: hover) and (pointer: fine)').matches

export const focusOnComputer: typeof Declared.focusOnComputer = (field) => {
  if (isOnComputer()) field?.focus()
}

export const focusFirstControl: typeof Declared.focusFirstControl = (view) => {
  const isFree = document.activeElement === document.body
  if (isFree && isOnComputer() && view instanceof HTMLElement) controlsOf(view)[0]?.focus()
}

export const isSendKey: typeof Declared.isSendKey = (press) =>
  press instanceof KeyboardEvent &&
  press.key === 'Enter' &&
  !press.shiftKey &&
  !press.isComposing &&
  isOnComputer()
