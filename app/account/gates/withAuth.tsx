import type { ComponentType } from 'react'
import { store } from '../../store/currentStore'
import { type AuthLevel, type GateOptions, requireAuth } from './authGate'

/** Puts the login gate around one callback property of a control. A `ref` reaches the control. */
export function withAuth<Props extends object>(
  callbackName: keyof Props,
  Control: ComponentType<Props>,
  { minAuthLevel }: { minAuthLevel?: AuthLevel } = {},
): ComponentType<Props & GateOptions> {
  return function Gated({ via, shouldResumeAction, onAuthActionNotAuthenticated, context, ...rest }) {
    const props = rest as Props
    const callback = props[callbackName] as ((...args: unknown[]) => unknown) | undefined
    const requirement = { via, minAuthLevel, shouldResumeAction, onAuthActionNotAuthenticated, context }
    // The gate looks at the store only when pressed, so a login redraws none of these controls.
    const gate = (...args: unknown[]) => store.dispatch(requireAuth(requirement, () => callback?.(...args)))
    return <Control {...props} {...{ [callbackName]: gate }} />
  }
}
