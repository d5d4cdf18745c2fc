import type { FetchedList } from '../data/records/fetchState'
import { createSlice } from '../store/createSlice'

/** One phone number of one contact. */
export interface AddressBookContact {
  given_name: string
  middle_name: string
  family_name: string
  display_name: string
  raw_phone_number: string
  e164: string
  email: string | null
  is_mobile: boolean
}

export interface FriendsState {
  uploadingContactToServer: boolean
  uploadedContactToServer: boolean
  /** By typeless id. */
  myFollowerIdMap: Record<string, true>
  myFollowingIdMap: Record<string, true>
  /** By typed id. */
  mutualFollowerCountMap: Record<string, number>
  tolvaneUserTypedIdToE164: Record<string, string>
  e164ToTolvaneUserTypedId: Record<string, string>
  e164ToContactMap: Record<string, AddressBookContact>
  e164ToInDegreeMap: Record<string, number>
  invitedE164Map: Record<string, true>
  skippedE164Map: Record<string, true>
  e164sOrderByDisplayName: string[]
  e164sOrderByIndegreeDescAndDisplayName: string[]
  /** The order in which contacts are offered for inviting. */
  randomizedE164s: string[]
  currentlyInvitingIndex: number
  canRewind: boolean
  inviteListFilterKeyword: string
  followersFetchStateByEntityTypedId: Record<string, FetchedList<string>>
}

const initialState: FriendsState = {
  uploadingContactToServer: false,
  uploadedContactToServer: false,
  myFollowerIdMap: {},
  myFollowingIdMap: {},
  mutualFollowerCountMap: {},
  tolvaneUserTypedIdToE164: {},
  e164ToTolvaneUserTypedId: {},
  e164ToContactMap: {},
  e164ToInDegreeMap: {},
  invitedE164Map: {},
  skippedE164Map: {},
  e164sOrderByDisplayName: [],
  e164sOrderByIndegreeDescAndDisplayName: [],
  randomizedE164s: [],
  currentlyInvitingIndex: -1,
  canRewind: false,
  inviteListFilterKeyword: '',
  followersFetchStateByEntityTypedId: {},
}

/** Who follows whom, and who of my address book is here or was invited. */
export const friends = createSlice(initialState, {}, { resets: true })
