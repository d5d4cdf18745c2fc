import { focusLatestHeading } from '../../screen/heading'
import type * as Declared from './focusTrap'

/** The topmost one is last, and alone hears the keys. */
const traps: HTMLElement[] = []

const CONTROLS =
  ':is(button, a[href], input, textarea, [tabindex]):not(:disabled, [tabindex="-1"], [inert] *)'

function stepOf({ key, shiftKey, target }: KeyboardEvent) {
  if (key === 'Tab') return shiftKey ? -1 : 1
  // In a text field the arrows move the caret.
  if (target instanceof Element && target.matches('input, textarea')) return 0
  if (key === 'ArrowDown' || key === 'ArrowRight') return 1
  return key === 'ArrowUp' || key === 'ArrowLeft' ? -1 : 0
}

export const trapFocus: typeof Declared.trapFocus = (view, onEscape) => {
  if (!(view instanceof HTMLElement)) return () => {}
  const focusedBefore = document.activeElement

  const onKey = (event: KeyboardEvent) => {
    const step = stepOf(event)
    if (traps.at(-1) !== view || (step === 0 && event.key !== 'Escape')) return
    event.preventDefault()
    event.stopImmediatePropagation()
    if (step === 0) return onEscape()
    const controls = [...view.querySelectorAll<HTMLElement>(CONTROLS)]
    const focused = controls.findIndex((control) => control.matches(':focus'))
    controls.at(focused < 0 && step < 0 ? -1 : (focused + step) % controls.length)?.focus()
  }

  traps.push(view)
  addEventListener('keydown', onKey, true)
  // The dialog itself, not a button: a key that was meant for the page below must not answer it.
  if (!view.contains(focusedBefore)) view.focus({ preventScroll: true })

  return () => {
    const wasOnTop = traps.at(-1) === view
    traps.splice(traps.indexOf(view), 1)
    removeEventListener('keydown', onKey, true)
    const { activeElement, body } = document
    // What closed the view may have moved the focus elsewhere already.
    if (!wasOnTop || !(activeElement === body || view.contains(activeElement))) return
    if (focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true })
    focusLatestHeading()
  }
}
