export interface StatusBarLook {
  hidden?: boolean
  /** Of the bar's own text and icons. */
  style?: 'light' | 'dark'
  colour?: string
}

export function setStatusBar(look: StatusBarLook): void
