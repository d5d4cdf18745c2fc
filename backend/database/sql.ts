/** A piece of SQL whose values travel apart from its text. Pieces nest. */
export class Sql {
  constructor(
    private readonly texts: readonly string[],
    private readonly values: readonly unknown[],
    readonly isPrepared = false,
  ) {}

  /**
   * The same statement, parsed and planned once for each connection. Only for one of few texts whose best
   * plan does not depend on the values.
   */
  prepared(): Sql {
    return new Sql(this.texts, this.values, true)
  }

  /** The text with `$1`, `$2`, … in the places of the values, which are appended to `parameters`. */
  compile(parameters: unknown[]): string {
    return this.texts.reduce((statement, text, index) => {
      const value = this.values[index - 1]
      const place = value instanceof Sql ? value.compile(parameters) : `$${parameters.push(storable(value))}`
      return statement + place + text
    })
  }
}

export const sql = (texts: TemplateStringsArray, ...values: unknown[]) => new Sql(texts, values)

/** Text of our own as SQL. Never for anything that a caller sent. */
export const rawSql = (text: string) => new Sql([text], [])

/** The quoted name of a table or column. */
export const identifier = (name: string) => rawSql(`"${name.replaceAll('"', '""')}"`)

export const joinSql = (pieces: readonly Sql[], separator: string) =>
  new Sql(['', ...pieces.map((_, index) => (index < pieces.length - 1 ? separator : ''))], pieces)

/** Holds when every condition does; `false` and `undefined` stand for conditions that do not apply. */
export function allOf(conditions: readonly (Sql | false | undefined)[]): Sql {
  const given = conditions.flatMap((condition) => (condition ? [sql`(${condition})`] : []))
  return given.length > 0 ? joinSql(given, ' and ') : sql`true`
}

// PostgreSQL stores neither NUL nor half of a surrogate pair, and people's texts can hold both.
export const storableText = (text: string) => text.replace(/[\0\p{Surrogate}]/gu, '')

const JSON_ESCAPE = /\\(?:(u0000|ud[89a-f][0-9a-f]{2})|.)/g

export function json(value: unknown): Sql {
  const text = JSON.stringify(value).replace(JSON_ESCAPE, (match, unstorable) => (unstorable ? '' : match))
  return sql`${text}::text::jsonb`
}

function storable(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(storable)
  return typeof value === 'string' ? storableText(value) : (value ?? null)
}
