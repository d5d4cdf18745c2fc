/** Until the answered function is called, a browser asks before it closes or reloads the page. */
export function askBeforeClosing(): () => void
