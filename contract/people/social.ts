import type { RecordOf } from '../records'
import type { LatLng, NoReply, TypedId } from '../values'
import type { Paging } from '../wire/arguments'

export type PersonCard = {
  tolvane_user: RecordOf<'tolvane_user'>
  /** People who follow both this person and the caller. */
  mutual_follower_count: number
  /** Up to four listings on sale. */
  products: RecordOf<'product'>[]
}

export type AddressBookEntry = {
  given_name?: string | null
  middle_name?: string | null
  family_name?: string | null
  display_name?: string | null
  raw_phone_number: string
  e164: string
  email?: string | null
  is_mobile: boolean
}

/** An address book holds at most this many numbers. */
export const MOST_CONTACTS = 8000

/** A person, a group or an item chat. */
export type EntityTypedId = TypedId<'tolvane_user' | 'group' | 'topic'>

type OfUser = Paging & { tolvane_user_typeless_id: string }
type People = { tolvane_users: RecordOf<'tolvane_user'>[] }
type Cards = { results: PersonCard[] }

export interface SocialFunctions {
  'tolvane:followTolvaneUser': (userId: string) => NoReply
  'tolvane:unFollowTolvaneUser': (userId: string) => NoReply
  'tolvane:queryFollowingAndFollerTolvaneUserIds': () => {
    following_tolvane_user_ids: string[]
    follower_tolvane_user_ids: string[]
  }
  /** Oldest follow first. */
  'tolvane:user_followers_v2': (request: OfUser) => Cards
  'tolvane:user_followings_v2': (request: OfUser) => Cards
  /** Followers who accept direct messages of the caller. */
  'tolvane:queryDMableTolvaneUserFollowers': (request: OfUser) => {
    dmable_followers: RecordOf<'tolvane_user'>[]
  }
  /** Of a person, their followers; of a group or an item chat, the caller's followers who are not in it. */
  'tolvane:query_followers_by_entity_typed_id': (
    request: Paging & { entity_typed_id: EntityTypedId },
  ) => People
  'tolvane:query_mutual_followed_tolvane_users': (request: Partial<Paging>) => People
  /** Nearest first; the positions themselves are never sent. */
  'tolvane:nearby_users': (request: Paging & LatLng & { tolvane_user_typeless_id: string | null }) => Cards
  /** `contacts` comes only when the address book changed, and replaces the stored one. */
  'tolvane:contactmatch_match': (request: {
    system_country_iso: string
    sim_country_iso: string
    contacts?: readonly AddressBookEntry[]
  }) => People & {
    phone_number_to_tolvane_user_id: Record<string, string>
    /** How many stored address books hold the number. */
    phone_number_to_in_degree: Record<string, number>
  }
}
