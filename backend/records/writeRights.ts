import { z } from 'zod'
import { ROLE_ADMIN, ROLES } from '../../contract/groups/groupRecords'
import type { AnyRecord, RecordFields, RecordOf, RecordType } from '../../contract/records'
import { reference, sameIds, typeless } from '../../contract/values'
import { spendOwnAllowance } from '../api/allowances'
import type { Call } from '../api/call'
import { id, name, text } from '../functions/checks'
import { demandAdmin } from '../groups/access'
import { editGroup } from '../groups/details'
import { addMember, blockMember, removeMember } from '../groups/membership'
import { tellMembers } from '../groups/news'
import { tellSupport } from '../moderation/reports'
import { checked, notAllowed } from '../refusals'

/** Each operation is given the record's id and the record as it was sent, still unchecked. */
export interface WriteRight {
  access: 'token' | 'account'
  save(call: Call, recordId: string, sent: unknown): Promise<AnyRecord>
  delete?(call: Call, recordId: string): Promise<void>
}

const referenceTo = <Type extends RecordType>(type: Type) =>
  z.object({ $type: z.literal('ref'), id }).transform((target) => reference(type, target.id))

const groupAndPerson = z.object({ group: referenceTo('group'), tolvane_user: referenceTo('tolvane_user') })

const accessList = z.object({
  access: z
    .array(z.object({ public: z.boolean().optional(), level: z.enum(['read', 'write']) }))
    .max(20)
    .optional(),
})

/** Made once and never changed; the same id again answers its author what is stored. */
const createOnly = <Type extends RecordType>(
  type: Type,
  fieldsOf: (call: Call) => z.ZodType<RecordFields[Type]>,
  afterwards?: (call: Call, made: RecordOf<Type>) => Promise<void>,
): WriteRight => ({
  access: 'token',
  async save(call, recordId, sent) {
    const fields = checked(fieldsOf(call), sent)
    const existing = await call.records.get<RecordType>(type, recordId)
    if (existing && existing.ownerID !== call.caller.id) throw notAllowed()
    if (existing) return existing
    await spendOwnAllowance(call, 'wordsToSupport', call.caller.id)
    const made = await call.records.insert(type, fields, { id: recordId, ...checked(accessList, sent) })
    await afterwards?.(call, made)
    return made
  },
})

/** What the app may save and delete itself. Everything else is refused. */
export const WRITE_RIGHTS: Partial<Record<RecordType, WriteRight>> = {
  group: {
    access: 'account',
    save: (call, groupId, sent) =>
      editGroup(
        call,
        groupId,
        checked(z.object({ name: name(500).min(1), description: text(10_000) }).partial(), sent),
      ),
  },

  group_tolvane_user: {
    access: 'account',
    async save(call, membershipId, sent) {
      const { records, caller } = call
      const membership = await records.get('group_tolvane_user', membershipId)
      if (!membership) {
        const wanted = checked(groupAndPerson, sent)
        const group = await records.require('group', wanted.group.id)
        if (!group.is_public || !sameIds(wanted.tolvane_user.id, caller.id)) throw notAllowed()
        return addMember(call, group, caller.id)
      }
      // The whole record comes, and the sender's copy may be old: only the sender's own part is taken.
      const { role, mute_until } = checked(
        z.object({ role: z.enum(ROLES).optional(), mute_until: z.date().nullish() }),
        sent,
      )
      const isOwn = sameIds(membership.tolvane_user.id, caller.id)
      if (!isOwn || role === ROLE_ADMIN) await demandAdmin(call, membership.group.id, caller.id)
      if (isOwn) return records.update(membership, { mute_until })
      const changed = await records.update(membership, { role })
      await tellMembers(call, await records.require('group', membership.group.id), {
        of: 'role',
        membership: changed,
      })
      return changed
    },
    async delete(call, membershipId) {
      const { records, caller } = call
      const membership = await records.get('group_tolvane_user', membershipId)
      if (!membership) return
      const memberId = typeless(membership.tolvane_user.id)
      if (memberId !== caller.id) await demandAdmin(call, membership.group.id, caller.id)
      await removeMember(call, await records.require('group', membership.group.id), memberId)
    },
  },

  group_blocked_tolvane_user: {
    access: 'account',
    async save(call, _, sent) {
      const { group, tolvane_user } = checked(groupAndPerson, sent)
      await demandAdmin(call, group.id, call.caller.id)
      const person = await call.records.require('tolvane_user', tolvane_user.id)
      return blockMember(call, await call.records.require('group', group.id), person._id)
    },
  },

  flaggedUser: createOnly(
    'flaggedUser',
    () => z.object({ user: referenceTo('tolvane_user'), reason: text(5000).optional() }),
    tellSupport,
  ),
  flaggedProduct: createOnly(
    'flaggedProduct',
    () =>
      z.object({
        product: referenceTo('product'),
        productName: text(1000).optional(),
        imageUrl: text(2000).optional(),
      }),
    tellSupport,
  ),
  help_grow_tolvane: createOnly('help_grow_tolvane', ({ caller }) =>
    z.unknown().transform(() => ({ tolvane_user: reference('tolvane_user', caller.id) })),
  ),
  nps_survey: createOnly('nps_survey', () =>
    z.object({ rating: z.int().min(1).max(10), comment: text(10_000).optional() }),
  ),
}
