import type { ReactNode } from 'react'

export interface LayerProps {
  /** Takes no touch or focus and is silent to assistive technology. */
  inactive: boolean
  /** Not drawn, while everything inside keeps its size and scroll position. */
  hidden?: boolean
  children: ReactNode
}

/** Fills its parent. Screens, tabs and dialogs lie over each other in such layers. */
export function Layer(props: LayerProps): ReactNode
