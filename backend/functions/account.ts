import { z } from 'zod'
import { type AccountFunctions, BLOCK_USER_LIMIT } from '../../contract/people/account'
import { ANONYMOUS_SWITCHES, THEME_COLORS } from '../../contract/people/peopleRecords'
import { addressOf, mailConfirmation, ownerOfAddress, typedAddress } from '../accounts/emailAddresses'
import { closeAccount, deactivateAccount, sendClosingLink } from '../accounts/leaving'
import { updateUser, userChanges } from '../accounts/profile'
import { publishToPerson } from '../channels/publish'
import { settleRowsBetween } from '../chats/teams'
import { notAllowed, tellThePerson } from '../refusals'
import { eachOptional, id, text } from './checks'
import type { Family } from './family'
import type { LoginFunctions } from './login'
import type { SessionFunctions } from './session'

/** What people do with an account that they are in. */
type OwnAccountFunctions = Omit<AccountFunctions, keyof SessionFunctions | keyof LoginFunctions>

const otherPerson = z.object({ tolvane_user_typed_id: id })

export const accountFunctions: Family<OwnAccountFunctions> = {
  'tolvane:update_user': { access: 'token', args: [userChanges], run: updateUser },

  'tolvane:update_a_user': {
    access: 'token',
    args: [z.object(eachOptional(ANONYMOUS_SWITCHES, z.boolean()))],
    run: async ({ records, caller }, switches) => ({
      a_user: await records.update({ recordType: 'a_user', _id: caller.id }, switches),
    }),
  },

  'tolvane:updateTheme': {
    access: 'account',
    args: [z.object({ theme: z.object(eachOptional(THEME_COLORS, text(50))) })],
    run: async ({ records, caller }, { theme }) => ({
      tolvane_user: await records.update({ recordType: 'tolvane_user', _id: caller.id }, { theme }),
    }),
  },

  'tolvane:checkIfEmailIsUsed': {
    access: 'account',
    args: [typedAddress],
    async run(call, email) {
      const owner = await ownerOfAddress(call, email)
      return { isUsed: !!owner && owner.personId !== call.caller.id }
    },
  },

  'tolvane:resend_verification_email': {
    access: 'account',
    args: [],
    run: (call) => mailConfirmation(call, call.caller.id),
  },

  'tolvane:deactivate_account': {
    access: 'account',
    args: [],
    run: (call) => deactivateAccount(call, call.caller.id),
  },

  'tolvane:close_account': {
    access: 'account',
    args: [],
    run: (call) => sendClosingLink(call, call.caller.id),
  },

  'tolvane:confirm_close_account': {
    access: 'account',
    args: [],
    async run(call) {
      const { _id, email, username } = await call.records.require('priv_user', call.caller.id)
      if (email || username || (await addressOf(call, _id))) throw notAllowed()
      await closeAccount(call, _id)
    },
  },

  'tolvane:block_user': {
    access: 'token',
    args: [otherPerson],
    async run(call, { tolvane_user_typed_id: otherId }) {
      const { records, caller } = call
      if (otherId === caller.id) throw notAllowed()
      await records.require('tolvane_user', otherId)
      const blocks = await records.find('blocked_user', { block_by: caller.id })
      if (blocks.some(({ block_user }) => block_user === otherId)) return
      if (blocks.length >= BLOCK_USER_LIMIT)
        throw tellThePerson(`You cannot block more than ${BLOCK_USER_LIMIT} users`)
      await records.insert('blocked_user', { block_by: caller.id, block_user: otherId })
      await settleRowsBetween(call, caller.id, otherId)
      await publishToPerson(call, otherId, { action: 'action_blocked_by', blocked_by: caller.id })
    },
  },

  'tolvane:unblock_user': {
    access: 'token',
    args: [otherPerson],
    async run(call, { tolvane_user_typed_id: otherId }) {
      const { records, caller } = call
      const lifted = await records.deleteWhere('blocked_user', { block_by: caller.id, block_user: otherId })
      if (lifted.length === 0) return
      await settleRowsBetween(call, caller.id, otherId)
      await publishToPerson(call, otherId, { action: 'action_unblocked_by', unblocked_by: caller.id })
    },
  },
}
