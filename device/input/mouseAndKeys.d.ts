/**
 * Lets a mouse drag whatever scrolls sideways, and makes every `tablist`, `radiogroup` and `toolbar` one stop of Tab,
 * with arrows inside. Once for the run.
 */
export function supportMouseAndKeys(): void

/** Where no keyboard would come up over half of the screen. */
export function focusOnComputer(field: { focus(): void } | null): void

/** On a computer, unless something has the focus already. */
export function focusFirstControl(view: unknown): void

/** Whether this key ends a text: Enter on a computer, where Shift and Enter begin a new line. */
export function isSendKey(press: { key: string }): boolean
