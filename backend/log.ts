import { type ErrorBody, ErrorCode } from '../contract/wire/errors'
import type { Services } from './context'
import type { Request } from './http/router'
import type { Caller } from './people/sessions'
import { Refusal } from './refusals'

/** Logs the stack alone: an error's other members may hold a query's values, tokens and codes among them. */
export function logFailure(what: string, error: unknown): void {
  console.error(`${what} failed: ${error instanceof Error ? error.stack : 'no reason given'}`)
}

const LINES_A_MINUTE = 60
const LINES_OF_ONE_PERSON = 10

let minute = 0
/** Whom the lines of this minute are about. */
let people: (string | undefined)[] = []

/** Never the message, which may quote what was sent. Nobody can fill the disk, or drown what others met. */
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
  console.info(`${name} was refused with ${code} to ${personId ?? 'a stranger'}, ${call}`)
}

/** For support, when somebody says that nothing happened: writes a line if the call is refused or fails. */
export async function noted<Answer extends { status: number; body: string }>(
  { settings }: Pick<Services, 'settings'>,
  { headers, url }: Pick<Request, 'headers' | 'url'>,
  name: string | undefined,
  identity: Caller | Refusal,
  run: () => Promise<Answer>,
): Promise<Answer> {
  const note = (code: number) => {
    // There the tests ask for refusals by the hundred.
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
