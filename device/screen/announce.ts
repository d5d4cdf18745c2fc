import { AccessibilityInfo } from 'react-native'

/** Makes the phone's screen reader say a text. In a browser, a live region does that by itself. */
export const announce = (text: string) => AccessibilityInfo.announceForAccessibility(text)
