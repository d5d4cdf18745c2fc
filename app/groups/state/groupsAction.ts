import { addItemToGroups } from '../../promotion/addItemToGroups'
import { fetchGroupTopic } from './fetchGroupTopic'
import {
  createGroup,
  fetchGroup,
  fetchGroupByWebName,
  fetchGroupInfo,
  reloadLink,
  updateGroupInfo,
} from './groupDetails'
import { addItemsToGroup, queryCountOfListingsInGroup, removeItemsFromGroup } from './groupListings'
import {
  fetchJoinedGroups,
  fetchJoinedPrivateGroups,
  fetchNearbyGroups,
  fetchPopularGroups,
  onChangeSearchGroupsKeyword,
  searchGroups,
} from './groupLists'
import { filterContactsFromServer, inviteFriends, inviteUsersToGroupAndSendSMS } from './invitations'
import {
  blockMemberFromGroup,
  joinGroup,
  leaveGroup,
  makeAsGroupAdmin,
  queryGroupMembers,
  queryMyGroupTolvaneUserRecord,
  removeMemberFromGroup,
  saveMuteSettings,
} from './membership'

export const groupsAction = {
  fetchJoinedGroups,
  fetchJoinedPrivateGroups,
  fetchPopularGroups,
  fetchNearbyGroups,
  searchGroups,
  onChangeSearchGroupsKeyword,

  createGroup,
  updateGroupInfo,
  reloadLink,
  fetchGroup,
  fetchGroupByWebName,
  fetchGroupInfo,
  fetchGroupTopic,

  joinGroup,
  leaveGroup,
  queryMyGroupTolvaneUserRecord,
  saveMuteSettings,
  queryGroupMembers,
  makeAsGroupAdmin,
  blockMemberFromGroup,
  removeMemberFromGroup,

  inviteFriends,
  filterContactsFromServer,
  inviteUsersToGroupAndSendSMS,

  addItemsToGroup,
  addItemToGroups,
  removeItemsFromGroup,
  queryCountOfListingsInGroup,
}
