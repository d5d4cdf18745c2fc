import { z } from 'zod'
import { assetUrl, MAX_ASSET_BYTES, recordAsset, writeAssetFile } from '../assets/assets'
import { functionOperation } from '../functions/registry'
import { jsonReply } from '../http/reply'
import type { Route } from '../http/router'
import { pushKeys } from '../notices/push'
import { endSession, identify } from '../people/sessions'
import { recordOperation } from '../records/recordOperation'
import { checked } from '../refusals'
import { digestOf } from '../secrets'
import { answerCall, demandApiKey, type Operation, operation, tokenOf } from './answerCall'
import { admit } from './call'
import { clientOperation } from './clientOperations'
import { parseBody } from './parseBody'
import { reportOperation } from './reports'

/** An address book, the largest thing that the app sends as JSON, goes to a function. */
const MAX_FUNCTION_CALL_BYTES = 4 * 1024 * 1024
const MAX_JSON_BYTES = 128 * 1024

const jsonRoute = (
  name: string,
  operationOf: (body: unknown, token?: string) => Operation,
  maxBytes = MAX_JSON_BYTES,
): Route => ({
  method: 'POST',
  path: `/api/${name}`,
  async handle(request, services) {
    demandApiKey(services, request)
    const text = String(await request.body(maxBytes))
    return answerCall(services, request, text, operationOf(parseBody(text), tokenOf(request)))
  },
})

/** Succeeds whatever the token is. */
function logoutOperation(body: unknown, token = ''): Operation {
  checked(z.object({ action: z.literal('auth:logout') }), body)
  return operation('open', (call) => endSession(call, digestOf(token)))
}

const uploadRoute: Route = {
  method: 'POST',
  path: '/api/asset',
  async handle(request, services) {
    demandApiKey(services, request)
    // Before the body is read: strangers do not get to fill the memory.
    admit('token', await identify(services, tokenOf(request)))
    const form = await request.form(MAX_ASSET_BYTES)
    const { name, file } = checked(z.object({ name: z.string(), file: z.instanceof(Blob) }), form)
    const upload = operation('token', async (call) => {
      const write = async () => writeAssetFile(call.settings, name, Buffer.from(await file.arrayBuffer()))
      const stored = await recordAsset(call, await call.outside('file', write), call.caller.id)
      return { name: stored.name, url: assetUrl(call.settings, stored.name) }
    })
    return answerCall(services, request, name, upload)
  },
}

/** For web apps that were built before this server made its key pair. */
const pushKeyRoute: Route = {
  method: 'GET',
  path: '/api/push-key',
  async handle(request, services) {
    demandApiKey(services, request)
    return jsonReply({ result: (await pushKeys(services)).publicKey })
  },
}

export const apiRoutes: Route[] = [
  jsonRoute('fn', functionOperation, MAX_FUNCTION_CALL_BYTES),
  jsonRoute('db', recordOperation),
  jsonRoute('raw', logoutOperation),
  jsonRoute('client', clientOperation),
  jsonRoute('track', (body, token) => reportOperation('track', body, token)),
  jsonRoute('crash', (body, token) => reportOperation('crash', body, token)),
  uploadRoute,
  pushKeyRoute,
]
