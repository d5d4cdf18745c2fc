import {
  addContacts,
  fetchBuildTabInviteList,
  filterInviteList,
  inviteFriend,
  rewind,
  skipCurrentlyInviting,
} from './contacts/contactsAction'
import * as following from './following/following'

export const friendsAction = {
  ...following,
  fetchBuildTabInviteList,
  addContacts,
  inviteFriend,
  skipCurrentlyInviting,
  rewind,
  filterInviteList,
}
