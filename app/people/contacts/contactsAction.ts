import { MOST_CONTACTS } from '../../../contract/people/social'
import { typed } from '../../../contract/values'
import { ContactModule } from '../../../device/contacts/contacts'
import { deviceState } from '../../../device/core/facility'
import { md5Hex } from '../../../device/core/ids'
import { joining } from '../../../device/core/settling'
import { NativeShareModule } from '../../../device/outside/share'
import { currentAsker } from '../../data/cache/asker'
import { contactMatch } from '../../data/functions/socialFunctions'
import { mccToIsoLossy } from '../../i18n/countryTable'
import { translate } from '../../i18n/translate'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { RootState } from '../../store/currentStore'
import { getMe, isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { storage } from '../../store/storage/storage'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { SHARE_TOLVANE_LINK } from '../../store/vocabulary/links'
import { type AddressBookContact, getAddressBookNameByE164 } from '../friends'
import { addressBookReader } from './addressBookReader'
import type { InviteFlags, InviteType } from './inviteWalk'

export const mayReadContacts = (state: RootState) => state.permission.contact === 'PERMISSION_GRANTED'

export const mayMatchContacts = (state: RootState) => isLoggedIn(state) && mayReadContacts(state)

/** The country of numbers that are written without one. An account made by e-mail has no dialling code. */
export function homeCountryOf(state: RootState) {
  const diallingCode = getMe(state)?.countryCode
  const { simCountryIso, systemCountryIso } = state.app
  return (diallingCode && mccToIsoLossy(diallingCode)) || simCountryIso || systemCountryIso || null
}

function distinctMobiles(rows: readonly AddressBookContact[]) {
  const seen = new Set<string>()
  return rows
    .filter(({ e164, is_mobile }) => is_mobile && !seen.has(e164) && seen.add(e164))
    .slice(0, MOST_CONTACTS)
}

const digestOf = (contacts: readonly AddressBookContact[]) =>
  md5Hex(contacts.map(({ e164, display_name, email }) => `${e164}-${display_name}${email ?? ''}`).join(''))

const storedInviteFlags = async (): Promise<InviteFlags> => ({
  invitedE164Map: {},
  skippedE164Map: {},
  ...JSON.parse((await storage.getSerializedReducerFriends()) ?? '{}'),
})

const matchAddressBook: AsyncThunk = async (dispatch, getState) => {
  const asker = currentAsker()
  const state = getState()
  const contacts = distinctMobiles(await addressBookReader.fetchAll(homeCountryOf(state)))
  const digest = digestOf(contacts)
  const hasChanged = digest !== (await storage.getSavedContactsHash())
  if (asker.hasLeft()) return
  const reply = await dispatch(
    contactMatch({
      system_country_iso: state.app.systemCountryIso,
      sim_country_iso: state.app.simCountryIso,
      ...(hasChanged && { contacts }),
    }),
  )
  const flags = await storedInviteFlags()
  if (asker.hasLeft()) return
  dispatch(updateEntities(reply.tolvane_users))
  dispatch(
    action(ActionTypes.FRIEND_PUT_CONTACTMATCH_RESPONSE, {
      ...flags,
      contacts,
      e164ToTolvaneUserTypedId: Object.fromEntries(
        Object.entries(reply.phone_number_to_tolvane_user_id).map(([e164, id]) => [
          e164,
          typed('tolvane_user', id),
        ]),
      ),
      e164ToInDegreeMap: reply.phone_number_to_in_degree,
    }),
  )
  dispatch(action(ActionTypes.UPLOADED_CONTACT_TO_SERVER))
  // The hash is stored only now: an address book that did not arrive must be sent again.
  if (hasChanged) await storage.setSavedContactsHash(digest)
}

const joinMatch = deviceState(joining)

/** Finds out who of my address book has an account, and who could be invited. */
export const fetchBuildTabInviteList = (): AsyncThunk => async (dispatch, getState) => {
  if (!isLoggedIn(getState())) return
  if (!mayReadContacts(getState())) throw new Error('you must check permission first')
  await joinMatch()(async () => {
    dispatch(action(ActionTypes.UPLOADING_CONTACT_TO_SERVER))
    try {
      await dispatch(matchAddressBook)
    } catch (failure) {
      dispatch(action(ActionTypes.UPLOAD_CONTACT_TO_SERVER_FAILED))
      throw failure
    }
  })
}

/** A browser knows only the contacts that were handed to it. */
export const addContacts = (): AsyncThunk => async (dispatch) => {
  if (!(await ContactModule.importContacts())) return
  addressBookReader.forget()
  await dispatch(fetchBuildTabInviteList())
}

const persistInviteFlags: AsyncThunk = (_, getState) => {
  const { skippedE164Map, invitedE164Map } = getState().friends
  return storage.setSerializedReducerFriends(JSON.stringify({ skippedE164Map, invitedE164Map }))
}

/** Opens the SMS composer. The contact counts as invited whether or not the message is sent. */
export const inviteFriend =
  ({ e164, inviteType, via }: { e164: string; inviteType: InviteType; via: string }): AsyncThunk =>
  (dispatch, getState) => {
    const report = (event: string) => inviteType === 'list' && dispatch(tagEvent(event, { via }))
    report(TRACKING_EVENTS.EVENT_INVITE_CONTACT_BOOK_FRIENDS_IN_BUILD_TAB)
    const content = translate('share.invite_sms_content', {
      THEIR_NAME: getAddressBookNameByE164(getState(), e164) ?? '',
      MY_NAME: getState().privUser.fullName,
      URL: SHARE_TOLVANE_LINK,
    })
    void NativeShareModule.shareWithPayload({ channel: 'sms', e164, content }).then(
      ({ completed }) => completed && report(TRACKING_EVENTS.EVENT_INVITED_CONTACT_BOOK_FRIENDS_IN_BUILD_TAB),
    )
    dispatch(action(ActionTypes.FRIEND_INVITE, { e164, inviteType }))
    return dispatch(persistInviteFlags)
  }

export const skipCurrentlyInviting = (): AsyncThunk => (dispatch) => {
  dispatch(action(ActionTypes.FRIEND_SKIP))
  return dispatch(persistInviteFlags)
}

export const rewind = (): AsyncThunk => (dispatch) => {
  dispatch(action(ActionTypes.FRIEND_REWIND))
  return dispatch(persistInviteFlags)
}

export const filterInviteList = (text: string) =>
  action(ActionTypes.FRIEND_STORE_INVITE_LIST_FILTER_KEYWORD, { text })
