import type * as Declared from './statusBar'

export const setStatusBar: typeof Declared.setStatusBar = ({ colour }) => {
  if (colour) globalThis.document?.querySelector('meta[name=theme-color]')?.setAttribute('content', colour)
}
