import type { Text } from 'react-native'

/** What tabs, the history and assistive technology call the window. */
export function nameWindow(name: string): void

/** Gives the focus to a new screen's heading, unless the screen has put it somewhere already. */
export function focusHeading(heading: Text): void

/** For the end of a dialog: it may have had the focus before the screen below it was there. */
export function focusLatestHeading(): void
