import { useEffect } from 'react'
import { afterNextFrame } from '../screen/interactions'
import { DOUBLE_TAP_MS, REACH, shieldMsAfter, type Tap } from './doubleTap'
import type * as Declared from './tapShield'

let lastTap: Tap | undefined

function noteTap({ clientX, clientY, detail }: MouseEvent) {
  // A key clicks too, but at no place.
  lastTap = detail > 0 ? { x: clientX, y: clientY, at: Date.now() } : undefined
}

/**
 * Covers the spot with an element rather than filtering events, so that browser tests see that it is covered, and wait.
 */
function cover(tap: Tap) {
  const { x, y } = tap
  const shield = document.createElement('div')
  shield.style.cssText = `position: fixed; z-index: 2000; left: ${x - REACH}px; top: ${y - REACH}px; padding: ${REACH}px`
  let isPressed = false
  // The time runs from when the change is on the screen, which a slow phone may take long to draw.
  const expire = () =>
    afterNextFrame().then(() => setTimeout(() => isPressed || shield.remove(), shieldMsAfter(tap)))
  void expire()
  // Once pressed, the shield stays to the end of that press, whose click would otherwise go to what lies below.
  shield.onpointerdown = ({ pointerId }) => {
    isPressed = true
    shield.setPointerCapture(pointerId)
  }
  shield.onlostpointercapture = () => {
    isPressed = false
    void expire()
  }
  // The focus stays where it is.
  shield.onmousedown = (event) => event.preventDefault()
  document.body.append(shield)
}

export const shieldLastTap: typeof Declared.shieldLastTap = () => {
  if (lastTap && Date.now() - lastTap.at < DOUBLE_TAP_MS) cover(lastTap)
  lastTap = undefined
}

export const TapShield: typeof Declared.TapShield = ({ children }) => {
  useEffect(() => {
    addEventListener('click', noteTap, true)
    return () => removeEventListener('click', noteTap, true)
  }, [])
  return children
}
