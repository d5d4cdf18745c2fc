import type { z } from 'zod'
import type { NoReply } from '../../contract/values'
import type { Access, Call, Checked } from '../api/call'

/** The value without `readonly`, which the types of checks do not know. */
type Given<Value> = { -readonly [Key in keyof Value]: Given<Value[Key]> }

/**
 * A check takes every value that the contract allows. Of an object it must name every key, or an optional one
 * would be dropped unnoticed.
 */
export type Check<Value> = z.ZodType<Checked<Value>> & {
  decode: (given: Given<Value>) => unknown
  shape?: { [Key in keyof NonNullable<Value>]-?: unknown }
}

type Checks<Arguments extends unknown[]> = { [Index in keyof Arguments]: Check<Arguments[Index]> }

/** A function that has nothing to tell may return nothing. */
// biome-ignore lint/suspicious/noConfusingVoidType: `undefined` would refuse handlers without a return.
type Result<Reply> = NoReply extends Reply ? Reply | void : Reply

type ServerFunction<Arguments extends unknown[], Reply> = {
  [Level in Access]: {
    access: Level
    /** A second run does no harm, so no answer is kept or looked for. */
    repeatable?: boolean
    args: Checks<Arguments>
    run: (call: Call<Level>, ...args: Checked<Arguments>) => Result<Reply> | Promise<Result<Reply>>
  }
}[Access]

/** The back end's side of an interface of `contract/`: a missing or mistyped function does not compile. */
export type Family<Contract> = {
  [Name in keyof Contract]: Contract[Name] extends (...args: infer Arguments) => infer Reply
    ? ServerFunction<Arguments, Reply>
    : never
}
