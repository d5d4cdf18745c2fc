import { emitDevice } from './engine'
import { setup } from './machine'
import { emitTo, screen, type View, viewOf } from './views'

const KEYBOARD_HEIGHT = 300

/** What the text fields hold that the person has typed or the app has set, by tag. */
const texts = new Map<number, string>()
let focusedTag: number | null = null
let isKeyboardUp = false
let eventCount = 0

export const fieldText = ({ tag, props }: View) => texts.get(tag) ?? String(props.text ?? '')
export const focusedField = () => (focusedTag === null ? undefined : viewOf(focusedTag))

function moveKeyboard(isUp: boolean) {
  if (isUp === isKeyboardUp) return
  isKeyboardUp = isUp
  const height = isUp ? KEYBOARD_HEIGHT : 0
  emitDevice(isUp ? 'keyboardDidShow' : 'keyboardDidHide', {
    duration: 0,
    endCoordinates: { screenX: 0, screenY: setup.height - height, width: setup.width, height },
  })
}

/** Hides the keyboard, and tells whether it was up. The field keeps the focus. */
export function hideKeyboard() {
  const wasUp = isKeyboardUp
  moveKeyboard(false)
  return wasUp
}

export function blurField(field: View, goesOn = false) {
  if (focusedTag !== field.tag) return
  focusedTag = null
  emitTo(field, 'topBlur')
  emitTo(field, 'topEndEditing', { text: fieldText(field) })
  if (!goesOn) hideKeyboard()
}

export function focusField(field: View) {
  if (focusedTag === field.tag || field.props.editable === false) return
  const before = focusedField()
  if (before) blurField(before, true)
  focusedTag = field.tag
  emitTo(field, 'topFocus')
  if (field.props.showSoftInputOnFocus !== false) moveKeyboard(true)
}

/** Hides the keyboard when the field that had the focus is gone, as Android does. */
export function forgetLostField() {
  if (focusedTag === null || screen.frames.has(focusedTag)) return
  focusedTag = null
  hideKeyboard()
}

export const setFieldText = (field: View, text: string) => void texts.set(field.tag, text)

export function typeText(text: string) {
  const field = focusedField()
  if (!field) throw new Error(`No field has the focus to take "${text}"`)
  setFieldText(field, text)
  screen.isStale = true
  emitTo(field, 'topChange', { text, eventCount: ++eventCount })
}
