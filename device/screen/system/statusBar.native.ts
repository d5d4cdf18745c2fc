import { setStatusBarHidden, setStatusBarStyle } from 'expo-status-bar'
import type * as Declared from './statusBar'

/** The bar has no colour of its own: the app draws behind it. */
export const setStatusBar: typeof Declared.setStatusBar = ({ hidden, style }) => {
  if (hidden !== undefined) setStatusBarHidden(hidden, 'fade')
  if (style) setStatusBarStyle(style)
}
