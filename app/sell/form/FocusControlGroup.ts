/** Moves the focus through a form's fields, of which any may be hidden. */
export class FocusControlGroup<Id> {
  private readonly controls = new Map<Id, { focus(): void }>()
  private current?: Id

  constructor(private readonly order: readonly Id[]) {}

  /** Null when the control has gone. */
  register(id: Id, control: { focus(): void } | null) {
    if (control) this.controls.set(id, control)
    else this.controls.delete(id)
  }

  didFocus(id: Id) {
    this.current = id
  }

  focus(id: Id) {
    this.current = id
    this.controls.get(id)?.focus()
  }

  /** Returns whether there was a next one. */
  focusNextFocusable(): boolean {
    const later = this.order.slice(this.current === undefined ? 0 : this.order.indexOf(this.current) + 1)
    const next = later.find((id) => this.controls.has(id))
    if (next !== undefined) this.focus(next)
    return next !== undefined
  }
}
