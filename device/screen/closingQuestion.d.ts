/** Until the answered function is called, a browser asks before it closes or reloads the page. */
export function askBeforeClosing(): () => void

/** Calls `keep` whenever a phone may end the app from then on without a word. */
export function beforeSilentEnd(keep: () => unknown): { remove(): void }
