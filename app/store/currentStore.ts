import type { Dispatch, PlainAction } from './action'

/** The shell, which alone knows every slice, declares the members. */
// biome-ignore lint/suspicious/noEmptyInterface: filled in by `shell/rootReducer.ts`
export interface RootState {}

export interface AppStore {
  dispatch: Dispatch
  getState(): RootState
  subscribe(listener: () => void): () => void
}

let current: AppStore | undefined

export function setCurrentStore(created: AppStore): void {
  current = created
}

function created(): AppStore {
  if (!current) throw new Error('The store is used before createAppStore() has run')
  return current
}

/** The one store, for services that run outside of actions and screens. */
export const store: AppStore = {
  dispatch: ((action: PlainAction) => created().dispatch(action)) as Dispatch,
  getState: () => created().getState(),
  subscribe: (listener) => created().subscribe(listener),
}
