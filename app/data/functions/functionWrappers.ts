import type { ArgumentsOf, FunctionName, ReplyOf } from '../../../contract/functions'
import type { SenderGeo } from '../../../contract/wire/arguments'
import type { AsyncThunk } from '../../store/action'
import { skygearLambdaAction } from '../road/backendActions'
import type { RequestOptions } from '../road/requestRoad'

type Camel<Key> = Key extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<Camel<Tail> & string>}`
  : Key

/** The sender's position keeps its keys: it is made once and spread into requests of either spelling. */
export type CamelKeys<Members> = {
  [Key in keyof Members as Key extends keyof SenderGeo ? Key : Camel<Key>]: Members[Key]
}

const renameKeys = (members: object, rename: (key: string) => string): unknown =>
  Object.fromEntries(Object.entries(members).map(([key, value]) => [rename(key), value]))

/** Renames the object's own keys only; the records inside keep theirs. */
export const camelKeys = <Members extends object>(members: Members) =>
  renameKeys(members, (key) =>
    key.replace(/_(.)/g, (_, letter: string) => letter.toUpperCase()),
  ) as CamelKeys<Members>

const snakeKeys = (members: object) =>
  renameKeys(members, (key) => key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`))

export const callFunction = <Name extends FunctionName>(name: Name, ...args: ArgumentsOf<Name>) =>
  skygearLambdaAction(name, args)

/** A wrapper that takes the server function's own arguments. */
export const passing =
  <Name extends FunctionName>(name: Name) =>
  (...args: ArgumentsOf<Name>): AsyncThunk<ReplyOf<Name>> =>
    skygearLambdaAction(name, args)

export const QUIETLY: RequestOptions = { suppressErrorAlert: true }

/** Like `passing`, but a failure raises no alert: for what a page loads, and for what nobody has pressed for. */
export const quietly =
  <Name extends FunctionName>(name: Name) =>
  (...args: ArgumentsOf<Name>): AsyncThunk<ReplyOf<Name>> =>
    skygearLambdaAction(name, args, QUIETLY)

/** A wrapper that takes the server function's one object with its keys in camel case. */
export const renaming =
  <Name extends FunctionName>(name: Name, options?: RequestOptions) =>
  (request: CamelKeys<ArgumentsOf<Name>[0]> & object): AsyncThunk<ReplyOf<Name>> =>
    skygearLambdaAction(name, [snakeKeys(request)] as ArgumentsOf<Name>, options)

/** Makes a wrapper answer what `shape` makes of its reply. An error in `shape` raises no alert. */
export const shaped =
  <Args extends unknown[], Reply, Result>(
    wrapper: (...args: Args) => AsyncThunk<Reply>,
    shape: (reply: Reply) => Result,
  ) =>
  (...args: Args): AsyncThunk<Result> =>
  async (dispatch) =>
    shape(await dispatch(wrapper(...args)))
