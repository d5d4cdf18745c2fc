import type { TypedId } from '../../../contract/values'
import * as server from '../../data/functions/groupFunctions'
import { v2_getGroupLink } from '../../data/shareLinks'
import type { AsyncThunk } from '../../store/action'
import { storingGroup } from './groupDetails'

type WithNumbers = { phoneNumbers: readonly { number: string }[] }

/** The people become members at once. Returns how many did. */
export const inviteFriends =
  (
    groupTypedId: TypedId<'group'>,
    tolvaneUserTypedIds: readonly TypedId<'tolvane_user'>[],
  ): AsyncThunk<number> =>
  async (dispatch) =>
    (await dispatch(storingGroup(server.inviteTolvaneFriendsToGroup(groupTypedId, tolvaneUserTypedIds))))
      .added_count

/** Returns the contacts that may be invited. */
export const filterContactsFromServer =
  <Contact extends WithNumbers>(request: {
    groupTypelessId: string
    contacts: readonly Contact[]
  }): AsyncThunk<Contact[]> =>
  async (dispatch) => {
    const { groupTypelessId, contacts } = request
    const numbersOf = ({ phoneNumbers }: Contact) => phoneNumbers.map(({ number }) => number)
    const { blacklist } = await dispatch(
      server.filterGroupContacts(groupTypelessId, contacts.flatMap(numbersOf)),
    )
    const barred = new Set(blacklist)
    return contacts.filter((contact) => !numbersOf(contact).some((number) => barred.has(number)))
  }

export const inviteUsersToGroupAndSendSMS =
  (request: { groupTypelessId: string; phoneNumbers: readonly string[] }): AsyncThunk =>
  async (dispatch) => {
    const link = await v2_getGroupLink({ item: { _id: request.groupTypelessId }, channel: 'sms' })
    await dispatch(server.inviteUsersToGroupAndSendSMS(request.groupTypelessId, request.phoneNumbers, link))
  }
