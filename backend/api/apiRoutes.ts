import { rm, stat } from 'node:fs/promises'
import { z } from 'zod'
import { assetUrl, demandRoom, draftPath, MAX_ASSET_BYTES, recordAsset, takeUpload } from '../assets/assets'
import type { Services } from '../context'
import { functionOperation } from '../functions/registry'
import { jsonReply } from '../http/reply'
import type { Request, Route } from '../http/router'
import { pushKeys } from '../notices/browsers'
import { endSession, identify } from '../people/sessions'
import { recordOperation } from '../records/recordOperation'
import { checked, malformed } from '../refusals'
import { digestOf } from '../secrets'
import { waitingLine } from '../waitingLines'
import { spendOwnAllowance } from './allowances'
import { answerCall, demandApp, type Operation, operation } from './answerCall'
import { admit } from './call'
import { clientOperation } from './clientOperations'
import { parseBody } from './parseBody'
import { REPORTS, reportOperation } from './reports'

const MAX_JSON_BYTES = 64 * 1024
const MAX_REPORT_BYTES = 16 * 1024
/** An address book is the largest thing that the app sends as JSON. It takes a token to send so much. */
const MAX_FUNCTION_CALL_BYTES = 2 * 1024 * 1024
/** What an upload counts for at least, so that many tiny files use up an allowance too. */
const LEAST_UPLOAD_BYTES = 100 * 1024

/** Large calls wait here before they are read: all at once would fill the memory. */
const largeCalls = waitingLine(4)

const statedSize = ({ headers }: Request) => Number(headers['content-length']) || undefined

const jsonRoute = (
  name: string,
  operationOf: (body: unknown, token?: string) => Operation,
  { maxBytes = MAX_JSON_BYTES, maxBytesWithToken }: { maxBytes?: number; maxBytesWithToken?: number } = {},
): Route => ({
  method: 'POST',
  path: `/api/${name}`,
  async handle(request, services) {
    demandApp(services, request)
    const answer = async (mostBytes: number) => {
      const text = String(await request.body(mostBytes))
      return answerCall(services, request, text, operationOf(parseBody(text), request.token))
    }
    if (!maxBytesWithToken || (statedSize(request) ?? 0) <= maxBytes) return answer(maxBytes)
    const caller = admit('token', await identify(services, request.token))
    return largeCalls({ caller, network: request.network }, () => answer(maxBytesWithToken))
  },
})

/** A logout succeeds whatever the token is. */
function logoutOperation(body: unknown, token = ''): Operation {
  checked(z.object({ action: z.literal('auth:logout') }), body)
  return operation('open', (call) => endSession(call, digestOf(token)))
}

/**
 * Runs before the body is read, so that strangers cannot fill the memory, nor anybody the disk. Returns a function that
 * gives back what was paid for bytes that never came.
 */
async function payForUpload(request: Request, services: Services) {
  const caller = admit('token', await identify(services, request.token))
  const stated = Math.max(statedSize(request) ?? MAX_ASSET_BYTES, LEAST_UPLOAD_BYTES)
  if (stated > MAX_ASSET_BYTES) throw malformed('the request is too large', 413)
  const pay = (bytes: number) =>
    services.transaction(
      (context) => spendOwnAllowance({ ...context, network: request.network }, 'uploads', caller.id, bytes),
      { asker: { caller, network: request.network } },
    )
  await pay(stated)
  return async (arrived: number) => {
    const missing = stated - Math.max(arrived, LEAST_UPLOAD_BYTES)
    if (missing > LEAST_UPLOAD_BYTES) await pay(-missing)
  }
}

const uploadRoute: Route = {
  method: 'POST',
  path: '/api/asset',
  async handle(request, services) {
    demandApp(services, request)
    await demandRoom(services.settings)
    const settleFor = await payForUpload(request, services)
    const draft = draftPath(services.settings)
    try {
      const form = await request.upload(MAX_ASSET_BYTES, draft).finally(async () => {
        await settleFor((await stat(draft).catch(() => undefined))?.size ?? 0)
      })
      const { name } = checked(z.object({ name: z.string(), file: z.literal(draft) }), form)
      const upload = operation('token', async (call) => {
        const take = () => takeUpload(call.settings, name, draft, call)
        const stored = await recordAsset(call, await call.outside('file', take), call.caller.id)
        return { name: stored.name, url: assetUrl(call.settings, stored.name) }
      })
      return await answerCall(services, request, name, upload)
    } finally {
      await rm(draft, { force: true })
    }
  },
}

/** Gives the key to web apps that were built before this server made its key pair. */
const pushKeyRoute: Route = {
  method: 'GET',
  path: '/api/push-key',
  async handle(request, services) {
    demandApp(services, request)
    return jsonReply({ result: (await pushKeys(services)).publicKey })
  },
}

export const apiRoutes: Route[] = [
  jsonRoute('fn', functionOperation, { maxBytesWithToken: MAX_FUNCTION_CALL_BYTES }),
  jsonRoute('db', recordOperation),
  jsonRoute('raw', logoutOperation),
  jsonRoute('client', clientOperation),
  ...REPORTS.map((kind) =>
    jsonRoute(kind, (body, token) => reportOperation(kind, body, token), { maxBytes: MAX_REPORT_BYTES }),
  ),
  uploadRoute,
  pushKeyRoute,
]
