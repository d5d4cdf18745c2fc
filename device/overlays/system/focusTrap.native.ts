import { AccessibilityInfo } from 'react-native'
import type * as Declared from './focusTrap'

export const trapFocus: typeof Declared.trapFocus = (view) => {
  AccessibilityInfo.sendAccessibilityEvent(view, 'focus')
  return () => {}
}
