import type { ReactNode } from 'react'
import { useWindowDimensions } from 'react-native'
import { useIsKeyboardShown } from '../../../device/screen/screen'

/** Of a window that leaves some messages in sight between all that stands in a chat and the keyboard. */
const ROOMY_HEIGHT = 800

/** What a chat can do without. Where there is little room it gives way to the keyboard, or no message would be left to see. */
export function WhileRoomy({ children }: { children: ReactNode }) {
  const { height, fontScale } = useWindowDimensions()
  return useIsKeyboardShown() && height < ROOMY_HEIGHT * fontScale ? null : children
}
