import type { ReactNode } from 'react'
import type { ViewProps } from 'react-native'

export interface PulseProps extends ViewProps {
  /** The opacity at its faintest. */
  to: number
  /** The time of one way, down or up. */
  ms: number
  isStill?: boolean
}

/** A view that fades down and up without end. No script runs for its frames. */
export function Pulse(props: PulseProps): ReactNode
