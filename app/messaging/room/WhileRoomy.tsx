import type { ReactNode } from 'react'
import { useWindowDimensions } from 'react-native'
import { useIsKeyboardShown } from '../../../device/screen/screen'

/** The least height of a window in which some messages stay in sight above the keyboard. */
const ROOMY_HEIGHT = 800

/**
 * Hides what a chat can do without while the keyboard is open in a low window, or no message would be left in sight.
 */
export function WhileRoomy({ children }: { children: ReactNode }) {
  const { height, fontScale } = useWindowDimensions()
  return useIsKeyboardShown() && height < ROOMY_HEIGHT * fontScale ? null : children
}
