import { applyMiddleware, legacy_createStore, type Store } from 'redux'
import { thunk } from 'redux-thunk'
import { type AppStore, setCurrentStore } from '../store/currentStore'
import { rootReducer } from './rootReducer'

/** Makes the store with every slice in its initial state; from now on it is the one that services reach. */
export function createAppStore(): AppStore & Store {
  const store = legacy_createStore(rootReducer, undefined, applyMiddleware(thunk))
  // Redux cannot tell from the middlewares what their `dispatch` answers.
  const typed = store as AppStore & Store
  setCurrentStore(typed)
  return typed
}
