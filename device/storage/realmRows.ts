export type Scalar = string | number | boolean | null

/** Dates are milliseconds. A link column holds the linked row. */
export interface Row {
  _recordType: string
  [column: string]: Scalar | Row | undefined
}

/** A row as it is kept: a link column holds the key of the linked row. */
export type StoredRow = Readonly<Record<string, Scalar>>

export type Operator = '==' | '!=' | '>' | '>=' | '<' | '<='
export type Filter<Value = Scalar> =
  readonly [] | readonly [Operator, string, Value] | readonly ['AND', ...Filter<Value>[]]

export interface Sorting {
  key: string
  isAscending: boolean
}

export const NO_LIMIT = -1

/** Null comes before every value. */
function compare(a: Scalar, b: Scalar): number {
  if (a === b) return 0
  return a === null || (b !== null && a < b) ? -1 : 1
}

const ACCEPTS: Record<Operator, (order: number) => boolean> = {
  '==': (order) => order === 0,
  '!=': (order) => order !== 0,
  '>': (order) => order > 0,
  '>=': (order) => order >= 0,
  '<': (order) => order < 0,
  '<=': (order) => order <= 0,
}

function matches(row: StoredRow, filter: Filter): boolean {
  if (filter[0] === undefined) return true
  if (filter[0] === 'AND') {
    const [, ...conditions] = filter
    return conditions.every((condition) => matches(row, condition))
  }
  const [operator, column, value] = filter
  const stored = row[column] ?? null
  // An empty column is neither less nor more than anything.
  if (stored === null && operator !== '==' && operator !== '!=') return false
  return ACCEPTS[operator](compare(stored, value))
}

function compareRows(a: StoredRow, b: StoredRow, sortings: readonly Sorting[]): number {
  for (const { key, isAscending } of sortings) {
    const order = compare(a[key] ?? null, b[key] ?? null)
    if (order !== 0) return isAscending ? order : -order
  }
  return 0
}

export type Selection = [filter: Filter, sortings: readonly Sorting[], offset: number, limit: number]

/** The chosen rows, each with its key. */
export function selectRows(
  rows: ReadonlyMap<string, StoredRow>,
  ...[filter, sortings, offset, limit]: Selection
): [string, StoredRow][] {
  return [...rows]
    .filter(([, row]) => matches(row, filter))
    .sort(([, a], [, b]) => compareRows(a, b, sortings))
    .slice(offset, limit === NO_LIMIT ? undefined : offset + limit)
}
