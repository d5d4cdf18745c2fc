import { deserialize, serialize } from 'node:v8'
import type { Context } from '../backend/context'
import type { RecordStore } from '../backend/records/RecordStore'
import type { Operations } from './run/backstageDoor'

async function ask(target: string, name: string, args: unknown[]) {
  const body = new Uint8Array(serialize({ target, name, args }))
  const response = await fetch(String(process.env.TEST_BACKSTAGE_URL), { method: 'POST', body })
  const { result, failure } = deserialize(Buffer.from(await response.arrayBuffer()))
  if (failure) throw new Error(`${name} failed backstage: ${failure}`)
  return result
}

const remote = <Members extends object>(target: string) =>
  new Proxy({} as Members, {
    get:
      (_, name) =>
      (...args: unknown[]) =>
        ask(target, String(name), args),
  })

type WithoutContext<Operation> = Operation extends (
  context: Context,
  ...args: infer Arguments
) => infer Result
  ? (...args: Arguments) => Result
  : never

/** Functions inside the running back end. Tests leave out the first argument, the context. */
export const backstage =
  remote<{ [Name in keyof Operations]: WithoutContext<Operations[Name]> }>('operations')

/** The running back end's record store, without any check of rights. Conditions are fields here, never `sql`. */
export const records =
  remote<
    Pick<RecordStore, 'get' | 'require' | 'find' | 'count' | 'insert' | 'insertMany' | 'update' | 'delete'>
  >('records')

/** Runs a statement in the running back end: `` await runSql`update person set … where id = ${id}` ``. */
export const runSql = <Row = unknown>(texts: TemplateStringsArray, ...values: unknown[]) =>
  backstage.query([...texts], values) as Promise<Row[]>
