import { createSelector, createStructuredSelector } from 'reselect'
import type { TypedId } from '../../../contract/values'
import type { UserWithProducts } from '../../data/records/fetchState'
import { mayMatchContacts } from '../../people/contacts/contactsAction'
import { makeSelectPropSections } from '../../people/contacts/inviteSections'
import { makeSelectNearbyUsersProps } from '../../people/following/NearbyUserList'
import type { RootState } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { EMPTY_ARRAY } from '../../store/entities/empties'
import { getJoinedGroups } from '../groupOrder'

export type GroupLandingRowType =
  | 'createGroupList'
  | 'popularGroupHeader'
  | 'popluarGroupList'
  | 'nearbySchoolGroupHeader'
  | 'nearbySchoolGroupList'
  | 'nearbyUniversityGroupHeader'
  | 'nearbyUniversityGroupList'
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
  | { key: TypedId<'group'>; type: 'myGroup' }
  | { key: string; type: 'buildSectionInvite' }
  | { key: string; type: 'buildSectionNearbyUsers'; user: UserWithProducts }

interface Facts {
  hasSchools: boolean
  hasUniversities: boolean
  myGroups: readonly { id: TypedId<'group'> }[]
  hasGroupsToCome: boolean
  /** Null where the address book may not be read. */
  contacts: readonly { e164: string }[] | null
  nearbyUsers: readonly UserWithProducts[]
}

const rows = (...types: GroupLandingRowType[]): LandingRow[] => types.map((type) => ({ key: type, type }))

export const landingRows = ({ myGroups, hasGroupsToCome, contacts, ...facts }: Facts): LandingRow[] => [
  ...rows('createGroupList', 'popularGroupHeader', 'popluarGroupList'),
  ...(facts.hasSchools ? rows('nearbySchoolGroupHeader', 'nearbySchoolGroupList') : []),
  ...(facts.hasUniversities ? rows('nearbyUniversityGroupHeader', 'nearbyUniversityGroupList') : []),
  ...rows('productsWithTeamHeader', 'productsWithTeam', 'myGroupsHeader'),
  ...myGroups.map(({ id }): LandingRow => ({ key: id, type: 'myGroup' })),
  ...(hasGroupsToCome ? rows('myGroupsToCome') : myGroups.length === 0 ? rows('myGroupsEmpty') : []),
  ...rows('buildHeader', contacts ? 'buildSectionInviteHeader' : 'buildSectionNearbyUsersHeader'),
  ...(contacts?.map(({ e164 }): LandingRow => ({ key: e164, type: 'buildSectionInvite' })) ??
    facts.nearbyUsers.map(
      (user): LandingRow => ({ key: user.tolvaneUserTypedId, type: 'buildSectionNearbyUsers', user }),
    )),
]

const selectContacts = makeSelectPropSections(false)
const selectNearby = makeSelectNearbyUsersProps()

const getFacts = createStructuredSelector({
  hasSchools: ({ group }: RootState) => group.nearbyGroupTypedIdHeapByType.school.length > 0,
  hasUniversities: ({ group }: RootState) => group.nearbyGroupTypedIdHeapByType.university.length > 0,
  myGroups: getJoinedGroups,
  hasGroupsToCome: (state: RootState) => isLoggedIn(state) && !state.group.joinedGroupFetchState.endReached,
  contacts: (state: RootState) =>
    mayMatchContacts(state) ? (selectContacts(state).sections[0]?.data ?? EMPTY_ARRAY) : null,
  nearbyUsers: (state: RootState) => selectNearby(state).nearbyTolvaneUsers,
})

export const getLandingRows = createSelector(getFacts, landingRows)
