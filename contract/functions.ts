import type { AccountFunctions } from './account'
import type { AppFunctions, LinkFunctions } from './app'
import type { FeedFunctions } from './feeds'

/**
 * Every server function, with its positional arguments and its reply. An absent key means "not given", null
 * is a value. Keys ending in `_typed_id` hold typed ids, other ids are typeless; the back end takes either.
 */
export interface ServerFunctions extends AppFunctions, LinkFunctions, AccountFunctions, FeedFunctions {}

export type FunctionName = keyof ServerFunctions
export type ArgumentsOf<Name extends FunctionName> = Parameters<ServerFunctions[Name]>
export type ReplyOf<Name extends FunctionName> = ReturnType<ServerFunctions[Name]>
