import type { IncomingHttpHeaders } from 'node:http'
import { type ErrorBody, ErrorCode } from '../contract/wire/errors'
import { Refusal } from './refusals'

/** A failure that has not come again for so long is over, or nobody has tried. */
const QUIET_MS = 60_000

/** The failures that still go on, by their reason: how often each came again, and the timer that ends it. */
const ongoing = new Map<string, { again: number; end: NodeJS.Timeout }>()

export const timed = (line: string) => `${new Date().toISOString()} ${line}`

/**
 * How the database's driver says that the database is out of reach, and the database itself that it stops or starts.
 */
const UNREACHABLE =
  /^(Connection terminated|timeout exceeded when|terminating connection|the database system is)/

/** A service outside has answered, but not as it should. */
export class BadAnswer extends Error {
  constructor(service: string, answer: number | string) {
    super(`${service} answered ${answer}`)
  }
}

/** The message of an error that another server has caused. It names that server, which tells more than a stack. */
function outageOf(error: unknown): string | undefined {
  if (error instanceof AggregateError) return outageOf(error.errors[0])
  if (!(error instanceof Error)) return undefined
  const isOutage =
    error instanceof BadAnswer || 'address' in error || 'hostname' in error || UNREACHABLE.test(error.message)
  return isOutage ? error.message : outageOf(error.cause)
}

function reasonOf(what: string, error: unknown): string {
  if (!(error instanceof Error)) return `${what}: no reason given`
  if (error.cause instanceof Error) return reasonOf(what, error.cause)
  // The stack of a timeout only tells where the timer ran, which is another place each time.
  return `${what}: ${error.name === 'TimeoutError' ? error.message : error.stack}`
}

/**
 * Logs what fails again and again in one line, and in another when that has ended. Of an error it tells the stack
 * alone: other members may hold a query's values, tokens and codes among them.
 */
export function logFailure(what: string, error: unknown): void {
  const reason = outageOf(error) ?? reasonOf(what, error)
  const known = ongoing.get(reason)
  if (known) {
    known.again++
    known.end.refresh()
    return
  }
  console.error(timed(`Failed: ${reason}`))
  const end = setTimeout(() => {
    const { again = 0 } = ongoing.get(reason) ?? {}
    ongoing.delete(reason)
    if (again > 0) console.error(timed(`Quiet again after ${again} more failures: ${reason.split('\n')[0]}`))
  }, QUIET_MS).unref()
  ongoing.set(reason, { again: 0, end })
}

const LINES_A_MINUTE = 60
const LINES_OF_ONE_PERSON = 10

let minute = 0
/** Whom the lines of this minute are about. */
let people: (string | undefined)[] = []

/**
 * Logs a refusal without its message, which may quote what was sent. The lines are limited, so that nobody can fill the
 * disk, or leave no room for the refusals of others.
 */
function noteRefusal(name: string, code: number, callId: string, personId?: string): void {
  const now = Math.floor(Date.now() / 60_000)
  if (now !== minute) {
    minute = now
    people = []
  }
  const isTold = people.filter((one) => one === personId).length >= LINES_OF_ONE_PERSON
  if (isTold || people.length >= LINES_A_MINUTE) return
  people.push(personId)
  const call = /^[\w-]{1,50}$/.test(callId) ? `call ${callId}` : 'a call without an id'
  console.info(timed(`${name} was refused with ${code} to ${personId ?? 'a stranger'}, ${call}`))
}

/** For support, when somebody says that nothing happened: writes a line if the call is refused or fails. */
export async function noted<Answer extends { status: number; body: string }>(
  { settings }: { settings: { development: boolean } },
  { headers, url }: { headers: IncomingHttpHeaders; url: URL },
  name: string | undefined,
  identity: { id: string } | Refusal,
  run: () => Promise<Answer>,
): Promise<Answer> {
  const note = (code: number) => {
    // In development tests ask for refusals by the hundred.
    if (settings.development) return
    const personId = identity instanceof Refusal ? undefined : identity.id
    noteRefusal(name ?? url.pathname, code, String(headers['x-call-id'] ?? ''), personId)
  }
  try {
    const answer = await run()
    if (answer.status >= 400) note((JSON.parse(answer.body) as ErrorBody).error.code)
    return answer
  } catch (error) {
    note(error instanceof Refusal ? error.code : ErrorCode.Internal)
    throw error
  }
}
