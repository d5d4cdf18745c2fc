/** Lets a mouse drag whatever scrolls sideways, and the arrow keys move along any row of tabs. Once for the run. */
export function supportMouseAndKeys(): void

/** Whether this key ends a text: Enter on a computer, where Shift and Enter begin a new line. */
export function isSendKey(press: { key: string }): boolean
