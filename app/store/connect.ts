import { connect, type InferableComponentEnhancerWithProps } from 'react-redux'
import { type ActionCreatorsMapObject, bindActionCreators, type Dispatch } from 'redux'
import type { Thunk } from './action'
import type { RootState } from './currentStore'

export type { ConnectedProps } from 'react-redux'

type Dispatched<Action> = Action extends Thunk<infer Result> ? Result : Action

/** An action set whose creators dispatch what they make. */
export type Bound<ActionSet> = {
  [Name in keyof ActionSet]: ActionSet[Name] extends (...args: infer Args) => infer Action
    ? (...args: Args) => Dispatched<Action>
    : never
}

type BoundSets<Sets> = { [Name in keyof Sets]: Bound<Sets[Name]> }

/**
 * Connects a component to the store: what `select` answers becomes its props, and each action set
 * arrives bound under its own name.
 *
 *     const connector = connectTo((state) => ({ me: getMe(state) }), { appAction })
 *     type Props = ConnectedProps<typeof connector>
 */
export function connectTo<
  Selected extends object,
  OwnProps = unknown,
  Sets extends Record<string, ActionCreatorsMapObject> = Record<never, never>,
>(
  select: ((state: RootState, ownProps: OwnProps) => Selected) | null,
  actionSets?: Sets,
): InferableComponentEnhancerWithProps<Selected & BoundSets<Sets>, OwnProps> {
  const bindSets = (dispatch: Dispatch) =>
    Object.fromEntries(
      Object.entries(actionSets ?? {}).map(([name, set]) => [name, bindActionCreators(set, dispatch)]),
    ) as BoundSets<Sets>
  return connect<Selected, BoundSets<Sets>, OwnProps, RootState>(select, bindSets)
}
