import { type CSSProperties, type FocusEvent, useEffect, useRef } from 'react'
import { useTapShield } from '../input/useTapShield'
import type { LayerProps } from './layer'

const FILL: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'flex',
  flexDirection: 'column',
  overflow: 'clip',
}
const HIDDEN: CSSProperties = { ...FILL, visibility: 'hidden' }

export function Layer({ inactive, hidden, children }: LayerProps) {
  useTapShield(!inactive)
  const keyboardFocus = useRef<HTMLElement | null>(null)
  const noteFocus = ({ target }: FocusEvent<HTMLElement>) => {
    keyboardFocus.current = target.matches(':focus-visible:not(input, textarea)') ? target : null
  }

  // Gives the focus back to the control from which somebody left this layer by keyboard.
  useEffect(() => {
    if (!inactive) keyboardFocus.current?.focus({ preventScroll: true })
  }, [inactive])

  return (
    <div
      inert={inactive}
      aria-hidden={inactive || undefined}
      style={hidden ? HIDDEN : FILL}
      onFocus={noteFocus}
    >
      {children}
    </div>
  )
}
