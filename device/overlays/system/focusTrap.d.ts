import type { View } from 'react-native'

/** Moves the keyboard's focus into the view and keeps it there. The answered function gives it back. */
export function trapFocus(view: View, onEscape: () => void): () => void
