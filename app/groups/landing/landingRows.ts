import { createSelector, createStructuredSelector } from 'reselect'
import { GROUP_KINDS } from '../../../contract/groups/groupRecords'
import type { GroupKind } from '../../../contract/groups/groups'
import type { TypedId } from '../../../contract/values'
import type { UserWithProducts } from '../../data/records/fetchState'
import { mayMatchContacts } from '../../people/contacts/contactsAction'
import { makeSelectPropSections } from '../../people/contacts/inviteSections'
import { makeSelectNearbyUsersProps } from '../../people/following/NearbyUserList'
import type { RootState } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { EMPTY_ARRAY } from '../../store/entities/empties'
import { getJoinedGroups } from '../groupOrder'

/** Groups of the kind "normal" have no strip of their own: they are among the popular ones. */
export type StripKind = Exclude<GroupKind, 'normal'>
export const STRIP_KINDS = GROUP_KINDS.filter((kind) => kind !== 'normal')

const STRIP_ROWS = {
  school: ['nearbySchoolGroupHeader', 'nearbySchoolGroupList'],
  university: ['nearbyUniversityGroupHeader', 'nearbyUniversityGroupList'],
} as const satisfies Record<StripKind, readonly [header: string, list: string]>

export type GroupLandingRowType =
  | 'createGroupList'
  | 'popularGroupHeader'
  | 'popluarGroupList'
  | 'productsWithTeamHeader'
  | 'productsWithTeam'
  | 'myGroupsHeader'
  | 'myGroupsEmpty'
  | 'myGroupsToCome'
  | 'buildHeader'
  | 'buildSectionInviteHeader'
  | 'buildSectionNearbyUsersHeader'

export type LandingRow =
  | { key: GroupLandingRowType; type: GroupLandingRowType }
  | { key: (typeof STRIP_ROWS)[StripKind][number]; type: 'kindHeader' | 'kindList'; kind: StripKind }
  | { key: TypedId<'group'>; type: 'myGroup' }
  | { key: string; type: 'buildSectionInvite' }
  | { key: string; type: 'buildSectionNearbyUsers'; user: UserWithProducts }

interface Facts {
  nearby: Partial<Record<StripKind, { length: number }>>
  myGroups: readonly { id: TypedId<'group'> }[]
  hasGroupsToCome: boolean
  /** Null where the address book may not be read. */
  contacts: readonly { e164: string }[] | null
  nearbyUsers: readonly UserWithProducts[]
  /** For somebody who has just founded a group. */
  isMineFirst: boolean
}

const rows = (...types: GroupLandingRowType[]): LandingRow[] => types.map((type) => ({ key: type, type }))

function rowsOfKind(kind: StripKind): LandingRow[] {
  const [header, list] = STRIP_ROWS[kind]
  return [
    { key: header, type: 'kindHeader', kind },
    { key: list, type: 'kindList', kind },
  ]
}

export function landingRows({ nearby, myGroups, hasGroupsToCome, contacts, ...facts }: Facts): LandingRow[] {
  const mine = [
    ...rows('myGroupsHeader'),
    ...myGroups.map(({ id }): LandingRow => ({ key: id, type: 'myGroup' })),
    ...(hasGroupsToCome ? rows('myGroupsToCome') : myGroups.length === 0 ? rows('myGroupsEmpty') : []),
  ]
  const others = [
    ...rows('createGroupList', 'popularGroupHeader', 'popluarGroupList'),
    ...STRIP_KINDS.filter((kind) => nearby[kind]?.length).flatMap(rowsOfKind),
    ...rows('productsWithTeamHeader', 'productsWithTeam'),
  ]
  return [
    ...(facts.isMineFirst ? [...mine, ...others] : [...others, ...mine]),
    ...rows('buildHeader', contacts ? 'buildSectionInviteHeader' : 'buildSectionNearbyUsersHeader'),
    ...(contacts?.map(({ e164 }): LandingRow => ({ key: e164, type: 'buildSectionInvite' })) ??
      facts.nearbyUsers.map(
        (user): LandingRow => ({ key: user.tolvaneUserTypedId, type: 'buildSectionNearbyUsers', user }),
      )),
  ]
}

const selectContacts = makeSelectPropSections(false)
const selectNearby = makeSelectNearbyUsersProps()

const getFacts = createStructuredSelector({
  nearby: ({ group }: RootState) => group.nearbyGroupTypedIdHeapByType,
  myGroups: getJoinedGroups,
  hasGroupsToCome: (state: RootState) => isLoggedIn(state) && !state.group.joinedGroupFetchState.endReached,
  contacts: (state: RootState) =>
    mayMatchContacts(state) ? (selectContacts(state).sections[0]?.data ?? EMPTY_ARRAY) : null,
  nearbyUsers: (state: RootState) => selectNearby(state).nearbyTolvaneUsers,
  isMineFirst: (_: RootState, isMineFirst: boolean) => isMineFirst,
})

export const getLandingRows = createSelector(getFacts, landingRows)
