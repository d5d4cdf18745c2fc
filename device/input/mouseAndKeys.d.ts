/**
 * Lets a mouse drag whatever scrolls sideways. Makes every `tablist`, `radiogroup` and `toolbar` one stop of Tab, with
 * arrow keys to move inside it. Call it once.
 */
export function supportMouseAndKeys(): void

/** Gives a text field the focus, but not on a phone, where the keyboard would cover half of the screen. */
export function focusOnComputer(field: { focus(): void } | null): void

/** Gives the focus to the first control in the view, on a computer and only if nothing has the focus yet. */
export function focusFirstControl(view: unknown): void

/** Whether this key ends a text: Enter on a computer, where Shift and Enter begin a new line. */
export function isSendKey(press: { key: string }): boolean
