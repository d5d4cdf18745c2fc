/** Makes a browser ask before it closes or reloads the page, until the answered function is called. */
export function askBeforeClosing(): () => void
