import { AppState } from '../phone/appState'
import type * as Declared from './closingQuestion'

/** A phone ends an app without asking it. */
export const askBeforeClosing: typeof Declared.askBeforeClosing = () => () => {}

export const beforeSilentEnd: typeof Declared.beforeSilentEnd = (keep) =>
  AppState.addListener('change', (state) => state === 'background' && keep())
