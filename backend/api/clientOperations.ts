import { z } from 'zod'
import { passwordChange } from '../accounts/passwords'
import { changePassword } from '../accounts/takingBack'
import { deviceToken, registerDevice, unregisterDevice } from '../notices/push'
import { checked, malformed } from '../refusals'
import { type Operation, operation } from './answerCall'

const device = z.object({ token: deviceToken, platform: z.string().max(20) })

/** What the app's `backendClient` asks for by name. Each operation is given the whole body of the request. */
const operations: Record<string, (body: unknown) => Operation> = {
  change_password: (body) =>
    operation('account', (call) => changePassword(call, checked(passwordChange, body))),
  register_device: (body) =>
    operation('token', (call) => registerDevice(call, call.caller.session, checked(device, body))),
  // Part of logging out, which everybody may.
  unregister_device: () => operation('anyState', (call) => unregisterDevice(call, call.caller.session)),
}

export function clientOperation(body: unknown): Operation {
  const { operation: name } = checked(z.object({ operation: z.string() }), body)
  const known = Object.hasOwn(operations, name) && operations[name]
  if (!known) throw malformed('unknown operation')
  return known(body)
}
