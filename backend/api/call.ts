import type { TypedId } from '../../contract/values'
import type { Context } from '../context'
import type { Caller } from '../people/sessions'
import { notAllowed, Refusal } from '../refusals'

/** Who may make a call, and what is then known about the caller. */
export interface CallerByAccess {
  /** Anybody. A token that would not pass as `token` counts as none. */
  open: Caller | undefined
  /** Anybody with a token, also deactivated, suspended and closed people. */
  anyState: Caller
  /** Active people, anonymous or registered. */
  token: Caller
  /** Active, registered people. */
  account: Caller
}

export type Access = keyof CallerByAccess

/** One request of the app, inside its transaction. */
export type Call<Level extends Access = 'token'> = Context & {
  caller: CallerByAccess[Level]
  network: string
}

/** An argument as the checks hand it on: its ids are typeless. */
export type Checked<Value> = Value extends TypedId ? string : { [Key in keyof Value]: Checked<Value[Key]> }

export function admit<Level extends Access>(access: Level, identity: Caller | Refusal): CallerByAccess[Level]
export function admit(access: Access, identity: Caller | Refusal): Caller | undefined {
  if (access === 'open')
    return identity instanceof Refusal || identity.state !== 'active' ? undefined : identity
  if (identity instanceof Refusal) throw identity
  if (access !== 'anyState' && identity.state !== 'active') throw notAllowed()
  if (access === 'account' && identity.isAnonymous) throw notAllowed()
  return identity
}
