import type { Text } from 'react-native'

/** What tabs, the history and assistive technology call the window. */
export function nameWindow(name: string): void

/** Gives the focus to a new screen's heading, unless the screen has put it somewhere already. */
export function focusHeading(heading: Text): void

/** Called when a dialog closes. If the screen below is newer than the dialog, its heading never had the focus. */
export function focusLatestHeading(): void
