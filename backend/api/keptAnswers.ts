import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { digestOf, seal, unseal } from '../secrets'

export const KEEP_ANSWERS_MINUTES = 10

/** Answers that were kept by earlier releases are not sealed, so they are removed. */
export const sealedAnswers = 'delete from kept_answer'

export interface Answer {
  status: number
  body: string
}

/** The answers of calls that are still being worked on. */
const inMemory = new Map<string, Promise<Answer>>()

/**
 * Gives the repeats of a call the answer of its first arrival. Within a process a repeat waits for that answer. Between
 * processes both may run, but only one can commit, since `keepAnswer` is part of the transaction; the other then finds
 * the answer here. `call` is all that the call consists of, including its random id.
 */
export function answerOnce(database: Queries, call: string, run: () => Promise<Answer>): Promise<Answer> {
  const key = digestOf(call)
  const known = inMemory.get(key)
  if (known) return known

  async function kept() {
    const [answer] = await database.query<Answer>(
      sql`select status, body from kept_answer where key = ${key}`,
    )
    return answer && { ...answer, body: unseal(answer.body, call) }
  }
  const runOrYield = () =>
    run().catch(async (error) => {
      const first = await kept()
      if (first) return first
      throw error
    })
  const answer = kept().then((first) => first ?? runOrYield())

  const forget = () => void inMemory.delete(key)
  inMemory.set(key, answer)
  answer.then(forget, forget)
  return answer
}

/** An answer may hold a token, so it is sealed with the call, which nobody else knows. */
export async function keepAnswer({ query }: Queries, call: string, { status, body }: Answer) {
  await query(sql`
    insert into kept_answer (key, status, body) values (${digestOf(call)}, ${status}, ${seal(body, call)})`)
}
