import type { LoginReply } from '../../contract/people/account'
import type { Call } from '../api/call'
import { endSessionsOf, openSession } from '../people/sessions'
import { wrongCredentials } from '../refusals'
import { personId as exampleId, examplePeople } from '../seed/examplePeople'
import { adoptAnonymous } from './adoption'
import { setActiveState } from './leaving'

/**
 * The last step of every way in, once it is known whose account it is. A suspended account gets its session
 * too: the app reads the state from the reply, says so and logs out.
 */
export async function logIn(
  call: Call<'open'>,
  personId: string,
  { isNew = false } = {},
): Promise<LoginReply> {
  if (!call.settings.development && examplePeople.some((person) => exampleId(person) === personId))
    throw wrongCredentials('example people log in only in development')
  const account = await call.records.require('priv_user', personId)
  const returns = account.active_state === 'deactivated'
  if (returns) {
    // A phone that has not heard of the deactivation is still logged in, and may be a lost one.
    await endSessionsOf(call, personId)
    await setActiveState(call, personId, 'active')
  }
  const visitor = account.active_state !== 'suspended' && call.caller?.isAnonymous ? call.caller : undefined
  if (visitor) await adoptAnonymous(call, { from: visitor.id, to: personId })
  return openSession(call, personId, {
    is_new_user: isNew,
    requested_reactivation: returns,
    reactivate_successful: returns,
    follows: visitor?.session,
  })
}
