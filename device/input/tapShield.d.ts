import type { ReactNode } from 'react'

/** Fills its parent, and notes where the taps on its children fall. It stands around the whole app. */
export function TapShield(props: { children: ReactNode }): ReactNode

/**
 * Tells that something else now lies where the last tap fell. That spot takes no tap for a moment, so the second
 * half of a double tap is lost; a control that stays in its place still gets both.
 */
export function shieldLastTap(): void
