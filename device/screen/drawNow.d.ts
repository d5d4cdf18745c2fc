/** Runs a change of state and has it on screen with the current frame, not the next. Only from an event handler. */
export function drawNow(change: () => void): void
