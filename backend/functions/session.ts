import { z } from 'zod'
import type { AccountFunctions } from '../../contract/people/account'
import { sameIds } from '../../contract/values'
import { spendAllowance } from '../api/allowances'
import { createPerson, ownRecords } from '../people/people'
import { openSession } from '../people/sessions'
import { text } from './checks'
import type { Family } from './family'

/** The two account functions that every start of the app needs. */
export type SessionFunctions = Pick<AccountFunctions, 'tolvane:a_user_signup' | 'tolvane:get_myself'>

export const sessionFunctions: Family<SessionFunctions> = {
  'tolvane:a_user_signup': {
    access: 'open',
    args: [z.object({ old_skygear_user_id: text(200).optional() })],
    async run(call, { old_skygear_user_id }) {
      const { caller } = call
      if (caller?.isAnonymous && sameIds(caller.id, old_skygear_user_id)) return openSession(call, caller.id)
      await spendAllowance(call, 'newVisitorsOfNetwork', call.network)
      const { priv_user } = await createPerson(call, { anonymous: true })
      return openSession(call, priv_user._id, { is_new_user: true })
    },
  },

  // The app reads here that an account is no longer active, and then logs out.
  'tolvane:get_myself': {
    access: 'anyState',
    args: [],
    run: (call) => ownRecords(call, call.caller.id),
  },
}
