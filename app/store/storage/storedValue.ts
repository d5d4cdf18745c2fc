import { KeyValueStore } from '../../../device/storage/keyValue'

/** How a value stands in the key-value store, which holds texts only. `decode` gets null for an absent key. */
export interface Format<Read, Written = NonNullable<Read>> {
  decode(text: string | null): Read
  encode(value: Written): string
}

export function text<Value extends string = string>(): Format<Value | null, Value> {
  return { decode: (stored) => stored as Value | null, encode: (value) => value }
}

export function json<Value, Absent = Value>(absent: Absent): Format<Value | Absent, Value> {
  return {
    decode: (stored) => (stored ? JSON.parse(stored) : absent),
    encode: (value) => JSON.stringify(value),
  }
}

/** An earlier release may have kept a single value under the key: that reads as a list of one. */
export const list = <Value>(): Format<Value[]> => ({
  decode: (stored) => [JSON.parse(stored ?? '[]')].flat(),
  encode: JSON.stringify,
})

function numeric<Absent>(parse: (text: string) => number, absent: Absent): Format<number | Absent, number> {
  return {
    decode(stored) {
      const value = parse(stored ?? '')
      return Number.isNaN(value) ? absent : value
    },
    encode: String,
  }
}

export const COUNT = numeric(Number.parseInt, 0)
export const NUMBER = numeric(Number.parseFloat, null)
export const FLAG: Format<boolean> = { decode: (stored) => /true/i.test(stored ?? ''), encode: String }
/** A flag that is known to be off only when somebody has switched it off. */
export const SWITCH: Format<boolean | null, boolean> = {
  ...FLAG,
  decode: (stored) => (stored === null ? null : FLAG.decode(stored)),
}
/** A flag that is only ever raised. */
export const MARK: Format<boolean, void> = { decode: FLAG.decode, encode: () => 'true' }
export const DATE: Format<Date | null> = {
  decode: (stored) => (stored ? new Date(stored) : null),
  encode: (date) => date.toISOString(),
}

export interface StoredValue<Read, Written> {
  get(): Promise<Read>
  set(value: Written): Promise<void>
  remove(): Promise<void>
  /** Reads, changes and writes in the key's own queue, so that overlapping changes lose nothing. */
  update(change: (value: Read) => Written): Promise<void>
}

export function storedValue<Read, Written>(
  key: string,
  format: Format<Read, Written>,
): StoredValue<Read, Written> {
  return {
    get: async () => format.decode(await KeyValueStore.getItem(key)),
    set: (value) => KeyValueStore.setItem(key, format.encode(value)),
    remove: () => KeyValueStore.removeItem(key),
    async update(change) {
      await KeyValueStore.update(key, (stored) => format.encode(change(format.decode(stored))))
    },
  }
}

/** The getter and the setter of one key, under the given names. */
export function accessors<Getter extends string, Setter extends string, Read, Written>(
  getter: Getter,
  setter: Setter,
  key: string,
  format: Format<Read, Written>,
) {
  const { get, set } = storedValue(key, format)
  return { [getter]: get, [setter]: set } as Record<Getter, typeof get> & Record<Setter, typeof set>
}

type AccessorsOf<Table> = {
  [Name in keyof Table & string as `get${Capitalize<Name>}`]: Table[Name] extends { get: infer Get }
    ? Get
    : never
} & {
  [Name in keyof Table & string as `set${Capitalize<Name>}`]: Table[Name] extends { set: infer Set }
    ? Set
    : never
}

/** `get<Name>` and `set<Name>` of each row. */
export function accessorsOf<Table extends Record<string, Pick<StoredValue<unknown, never>, 'get' | 'set'>>>(
  table: Table,
) {
  const pairs = Object.entries(table).flatMap(([name, { get, set }]) => {
    const Name = name.charAt(0).toUpperCase() + name.slice(1)
    return [
      [`get${Name}`, get],
      [`set${Name}`, set],
    ]
  })
  return Object.fromEntries(pairs) as AccessorsOf<Table>
}
