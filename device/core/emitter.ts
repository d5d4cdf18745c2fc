export interface Subscription {
  remove(): void
}

/** `Events` maps the name of each event to the list of its arguments. */
export interface Emitter<Events extends Record<keyof Events, unknown[]>> {
  addListener<Name extends keyof Events>(name: Name, handler: (...args: Events[Name]) => void): Subscription
  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void
}

export function emitter<Events extends Record<keyof Events, unknown[]>>(): Emitter<Events> {
  const listeners: { [Name in keyof Events]?: Set<{ handler: (...args: Events[Name]) => void }> } = {}
  return {
    addListener(name, handler) {
      const listener = { handler }
      const ofEvent = listeners[name] ?? new Set()
      listeners[name] = ofEvent.add(listener)
      return { remove: () => void ofEvent.delete(listener) }
    },
    emit(name, ...args) {
      // A listener added on the way waits for the next event; one removed on the way hears nothing more.
      for (const listener of [...(listeners[name] ?? [])]) {
        if (listeners[name]?.has(listener)) listener.handler(...args)
      }
    },
  }
}
