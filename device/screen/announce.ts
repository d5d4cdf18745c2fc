import { AccessibilityInfo } from 'react-native'

/** Has the phone read a text out. A browser does that by itself with what comes into a live region. */
export const announce = (text: string) => AccessibilityInfo.announceForAccessibility(text)
