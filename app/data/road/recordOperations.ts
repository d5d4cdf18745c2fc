import { ROLE_ADMIN } from '../../../contract/groups/groupRecords'
import { makeRecord, type RecordFields, type RecordOf, type RecordType } from '../../../contract/records'
import { reference, type TypedId, typeless } from '../../../contract/values'
import { uuid } from '../../../device/core/ids'
import { shaped } from '../functions/functionWrappers'
import {
  skygearPublicDBDeleteAction,
  skygearPublicDBQueryAction,
  skygearPublicDBSaveAction,
} from './backendActions'
import { type QueryParts, recordQuery } from './recordQuery'

type Membership = RecordOf<'group_tolvane_user'>

const find = <Type extends RecordType>(type: Type, parts: QueryParts<Type>) =>
  skygearPublicDBQueryAction(recordQuery(type, parts))

const idByWebName = (type: 'web_item_name' | 'web_root_name') =>
  shaped(
    (webName: string) => find(type, { where: { assign_name: webName }, limit: 1 }),
    ([named]) => named?.entity_id ?? null,
  )

export const getProductIdByWebName = idByWebName('web_item_name')
export const queryTolvaneUserIdByWebName = idByWebName('web_root_name')

/** Whom this person blocked. */
export const queryBlockedUserBlockBy = (userTypedId: TypedId<'tolvane_user'>) =>
  find('blocked_user', { where: { block_by: typeless(userTypedId) } })

/** Who blocked this person. */
export const queryBlockedUserOf = (userTypedId: TypedId<'tolvane_user'>) =>
  find('blocked_user', { where: { block_user: typeless(userTypedId) } })

const groupAndPerson = (groupTypedId: TypedId<'group'>, userTypedId: TypedId<'tolvane_user'>) => ({
  group: reference('group', groupTypedId),
  tolvane_user: reference('tolvane_user', userTypedId),
})

export const queryGroupTolvaneUserByGroupAndTolvaneUser = (
  groupTypedId: TypedId<'group'>,
  userTypedId: TypedId<'tolvane_user'>,
) => find('group_tolvane_user', { where: groupAndPerson(groupTypedId, userTypedId) })

export const queryGroupTolvaneUserRecord = shaped(
  (ids: { groupTypedId: TypedId<'group'>; tolvaneUserTypedId: TypedId<'tolvane_user'> }) =>
    queryGroupTolvaneUserByGroupAndTolvaneUser(ids.groupTypedId, ids.tolvaneUserTypedId),
  ([membership]) => membership ?? null,
)

const peopleOf = (groupTypedId: TypedId<'group'>) =>
  ({ where: { group: reference('group', groupTypedId) }, include: ['tolvane_user'] }) as const

export const queryGroupTolvaneUserByGroup = (groupTypedId: TypedId<'group'>) =>
  find('group_tolvane_user', peopleOf(groupTypedId))

export const queryGroupBlockedTolvaneUserByGroup = (groupTypedId: TypedId<'group'>) =>
  find('group_blocked_tolvane_user', peopleOf(groupTypedId))

/** Saves a report that the public cannot read. */
const saveReport = <Type extends 'flaggedUser' | 'flaggedProduct' | 'help_grow_tolvane'>(
  type: Type,
  fields: RecordFields[Type],
) => skygearPublicDBSaveAction(makeRecord(type, uuid(), { ...fields, access: [] }))

export const flagUser = (userId: string, reason: string) =>
  saveReport('flaggedUser', { user: reference('tolvane_user', userId), reason })

export const flagProduct = (listing: {
  productTypedId: TypedId<'product'>
  productName: string
  productThumbnailUrl?: string
}) =>
  saveReport('flaggedProduct', {
    product: reference('product', listing.productTypedId),
    productName: listing.productName,
    imageUrl: listing.productThumbnailUrl,
  })

export const helpGrowTolvane = (userTypedId: TypedId<'tolvane_user'>) =>
  saveReport('help_grow_tolvane', { tolvane_user: reference('tolvane_user', userTypedId) })

export const saveNPSSurveyRecord = (survey: RecordOf<'nps_survey'>) =>
  skygearPublicDBSaveAction({ ...survey, access: [] })

export const saveGroup = (group: RecordOf<'group'>) => skygearPublicDBSaveAction(group)

export const saveGroupMemeber = (membership: Membership) => skygearPublicDBSaveAction(membership)

export const deleteGroupMemeber = (membership: Membership) => skygearPublicDBDeleteAction(membership)

export const saveMuteSettings = (settings: { groupTolvaneUser: Membership; muteUntilDate: Date | null }) =>
  saveGroupMemeber({ ...settings.groupTolvaneUser, mute_until: settings.muteUntilDate })

export const makeAsGroupAdmin = (membership: Membership) =>
  saveGroupMemeber({ ...membership, role: ROLE_ADMIN })

export const addGroupBlockedUserRecord = (
  groupTypedId: TypedId<'group'>,
  userTypedId: TypedId<'tolvane_user'>,
) =>
  skygearPublicDBSaveAction(
    makeRecord('group_blocked_tolvane_user', uuid(), groupAndPerson(groupTypedId, userTypedId)),
  )
