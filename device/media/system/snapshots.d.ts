import type { View } from 'react-native'

export const snapshots: {
  /** Draws the view into a PNG of so many pixels, and answers its local address. */
  capture(view: View, pixels: { width: number; height: number }): Promise<string>
}
