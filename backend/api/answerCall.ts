import { z } from 'zod'
import { TOO_BUSY } from '../../contract/wire/errors'
import { followLogin } from '../accounts/adoption'
import type { Context, Services } from '../context'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { demandOwnSite } from '../http/ownSite'
import { jsonTextReply, type Reply } from '../http/reply'
import { errorBody, type Request } from '../http/router'
import { noted } from '../log'
import { identify } from '../people/sessions'
import { present } from '../records/present'
import { malformed, Refusal } from '../refusals'
import { spendOwnAllowance } from './allowances'
import { acceptsApiKey } from './apiKey'
import { type Access, admit, type Call } from './call'
import { type Answer, answerOnce, keepAnswer } from './keptAnswers'

type Run = (call: Call<Access>) => unknown

/** What a request asks for. */
export interface Operation {
  access: Access
  /** The database takes calls of one name to be alike: all only read, or all write. */
  name?: string
  /** A second run does no harm, so no answer is kept or looked for. */
  repeatable?: boolean
  run: Run
}

/** `run` is given the caller that `access` promises. */
export const operation = <Level extends Access>(
  access: Level,
  run: (call: Call<Level>) => unknown,
): Operation => ({
  access,
  run: run as Run,
})

const login = z.object({ auth_response: z.object({ user_id: z.string() }) })

/** The limits of each network would count for nothing if any web page could call from those of its visitors. */
export function demandApp({ settings }: Services, request: Request) {
  demandOwnSite(request, settings)
  if (!acceptsApiKey(settings, request.headers['x-api-key'])) throw malformed('API key not accepted', 401)
}

/**
 * The road of every request of the app: who calls, one transaction, what the caller may see of the result,
 * and the same answer for a repeat. `content` tells apart calls that come with the same id.
 */
export async function answerCall(
  services: Services,
  request: Request,
  content: string,
  { access, name, repeatable, run }: Operation,
): Promise<Reply> {
  const { network, token } = request
  // Calls that work without a token do not count as texts: a login may be long.
  const textLength = access === 'open' ? 0 : content.length
  const callId = repeatable ? undefined : request.headers['x-call-id']
  const callKey = callId && JSON.stringify([token, callId, request.url.pathname, content])
  const answer = async () => {
    const identity = await identify(services, token)
    return noted(services, request, name, identity, async () =>
      runCall(services, { caller: admit(access, identity), network, name }, run, textLength, callKey),
    )
  }
  const { body, status } = await (callKey ? answerOnce(services.database, callKey, answer) : answer())
  return jsonTextReply(body, status)
}

type Origin = Pick<Call<Access>, 'caller' | 'network'> & Pick<Operation, 'name'>

/** Runs `work` as one transaction. A refusal is answered, not thrown. */
export async function transactCall<Result>(
  services: Services,
  origin: Origin,
  work: (call: Call<Access>) => Promise<Result>,
  onKeptRefusal: (call: Call<Access>, refusal: Refusal) => Promise<unknown> = async () => {},
): Promise<Result | Refusal> {
  async function attempt(context: Context) {
    const call = { ...context, ...origin }
    try {
      return await work(call)
    } catch (error) {
      if (!(error instanceof Refusal && error.keepsWrites)) throw error
      await onKeptRefusal(call, error)
      return error
    }
  }

  try {
    return await services.transaction(attempt, { asker: origin, kind: origin.name })
  } catch (error) {
    if (error instanceof Refusal) return error
    throw error
  }
}

async function runCall(services: Services, origin: Origin, run: Run, textLength: number, callKey?: string) {
  const kept = async (queries: Queries, answer: Answer) => {
    if (callKey) await keepAnswer(queries, callKey, answer)
    return answer
  }
  const outcome = await transactCall(
    services,
    origin,
    async (call) => {
      const answer = await answerOf(call, run)
      // Without changes the call may simply run again, so its answer need not be kept.
      const hasWritten = sql`select where pg_current_xact_id_if_assigned() is not null`.prepared()
      if (call.onlyReads || (await call.query(hasWritten)).length === 0) return answer
      const { caller } = call
      if (caller && textLength > 1000) await spendOwnAllowance(call, 'texts', caller.id, textLength)
      return kept(call, answer)
    },
    (call, refusal) => kept(call, refused(refusal)),
  )
  if (!(outcome instanceof Refusal)) return outcome
  // A refusal that keeps writes was kept above, together with them. "Too busy" is never kept: a repeat may succeed.
  if (outcome.keepsWrites || outcome.status === TOO_BUSY) return refused(outcome)
  return kept(services.database, refused(outcome))
}

async function answerOf(call: Call<Access>, run: Run): Promise<Answer> {
  const value = (await run(call)) ?? {}
  // The reply of a login is for the person who has just logged in.
  const loggedIn = login.safeParse(value).data?.auth_response.user_id
  if (!loggedIn && call.caller?.isAnonymous) await followLogin(call as Call)
  const result = await present(call, loggedIn ?? call.caller?.id, value)
  return { status: 200, body: JSON.stringify({ result }) }
}

const refused = (refusal: Refusal): Answer => ({
  status: refusal.status,
  body: JSON.stringify(errorBody(refusal)),
})
