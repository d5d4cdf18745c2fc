import { AccessibilityInfo } from 'react-native'
import type * as Declared from './heading'

/** The app has the one name that the system gives it. */
export const nameWindow: typeof Declared.nameWindow = () => {}

export const focusHeading: typeof Declared.focusHeading = (heading) =>
  AccessibilityInfo.sendAccessibilityEvent(heading, 'focus')

/** The phone goes on from what lay below the dialog. */
export const focusLatestHeading: typeof Declared.focusLatestHeading = () => {}
