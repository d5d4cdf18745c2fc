import type { ReactNode } from 'react'
import { deviceInfo } from '../../../device/phone/platform'
import { useIsKeyboardShown } from '../../../device/screen/screen'

/** What a chat can do without. On a low screen it gives way to the keyboard, or no message would be left to see. */
export function WhileRoomy({ children }: { children: ReactNode }) {
  return useIsKeyboardShown() && deviceInfo.isSmallScreen ? null : children
}
