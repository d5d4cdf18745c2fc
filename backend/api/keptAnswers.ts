import type { Queries } from '../database/database'
import { sql } from '../database/sql'

export const KEEP_ANSWERS_MINUTES = 10

export interface Answer {
  status: number
  body: string
  /** Such an answer never reaches the database. */
  holdsToken?: boolean
}

const inMemory = new Map<string, Promise<Answer>>()

/**
 * Gives the repeats of a call the answer of its first arrival. Within a process a repeat waits for that
 * answer. Between processes both may run, but only one can commit, since `keepAnswer` is part of the
 * transaction; the other then finds the answer here.
 */
export function answerOnce(database: Queries, key: string, run: () => Promise<Answer>): Promise<Answer> {
  const known = inMemory.get(key)
  if (known) return known

  const kept = async () =>
    (await database.query<Answer>(sql`select status, body from kept_answer where key = ${key}`))[0]
  const runOrYield = () =>
    run().catch(async (error) => {
      const first = await kept()
      if (first) return first
      throw error
    })
  const answer = kept().then((first) => first ?? runOrYield())

  const forget = () => void inMemory.delete(key)
  inMemory.set(key, answer)
  answer.then(
    ({ holdsToken }) => (holdsToken ? setTimeout(forget, KEEP_ANSWERS_MINUTES * 60_000).unref() : forget()),
    forget,
  )
  return answer
}

/** A success that wrote nothing is not kept: to run it again does no harm, and feeds are large. */
export async function keepAnswer({ query }: Queries, key: string, { status, body, holdsToken }: Answer) {
  if (holdsToken) return
  await query(sql`
    insert into kept_answer (key, status, body)
    select ${key}, ${status}::integer, ${body}
    where ${status !== 200} or pg_current_xact_id_if_assigned() is not null`)
}
