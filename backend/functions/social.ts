import { z } from 'zod'
import { MOST_CONTACTS, type SocialFunctions } from '../../contract/people/social'
import { matchAddressBook, replaceAddressBook } from '../social/addressBooks'
import {
  acceptsMessagesOf,
  follow,
  followedBy,
  followersOf,
  followersOfEntity,
  isAmong,
  myFollowIds,
  pageOf,
  unfollow,
} from '../social/follows'
import { nearbyPeople } from '../social/nearbyPeople'
import { cardsOf } from '../social/personCards'
import { anyId, id, latitude, longitude, offset, text } from './checks'
import type { Family } from './family'

const LONGEST_PAGE = 100

const paging = { limit: z.int().min(1).max(LONGEST_PAGE), offset }
const ofUser = z.object({ tolvane_user_typeless_id: id, ...paging })

/** An entry of an address book. Names and e-mail addresses are dropped here. */
const contact = z.object({
  e164: z.string().regex(/^\+\d{3,20}$/),
  raw_phone_number: z.string(),
  is_mobile: z.boolean(),
})

export const socialFunctions: Family<SocialFunctions> = {
  'tolvane:followTolvaneUser': { access: 'account', args: [id], run: follow },
  'tolvane:unFollowTolvaneUser': { access: 'account', args: [id], run: unfollow },

  'tolvane:queryFollowingAndFollerTolvaneUserIds': {
    access: 'token',
    repeatable: true,
    args: [],
    run: myFollowIds,
  },

  'tolvane:user_followers_v2': {
    access: 'token',
    repeatable: true,
    args: [ofUser],
    run: async (call, request) =>
      cardsOf(call, await pageOf(call, followersOf(request.tolvane_user_typeless_id), request)),
  },

  'tolvane:user_followings_v2': {
    access: 'token',
    repeatable: true,
    args: [ofUser],
    run: async (call, request) =>
      cardsOf(call, await pageOf(call, followedBy(request.tolvane_user_typeless_id), request)),
  },

  'tolvane:queryDMableTolvaneUserFollowers': {
    access: 'account',
    repeatable: true,
    args: [ofUser],
    async run(call, request) {
      const followers = followersOf(request.tolvane_user_typeless_id)
      return {
        dmable_followers: await pageOf(call, followers, request, acceptsMessagesOf(call.caller.id)),
      }
    },
  },

  'tolvane:query_followers_by_entity_typed_id': {
    access: 'account',
    repeatable: true,
    args: [z.object({ entity_typed_id: anyId, ...paging })],
    run: async (call, request) => ({
      tolvane_users: await followersOfEntity(call, request.entity_typed_id, request),
    }),
  },

  'tolvane:query_mutual_followed_tolvane_users': {
    access: 'account',
    repeatable: true,
    args: [z.object(paging).partial()],
    async run(call, { limit = LONGEST_PAGE, offset = 0 }) {
      const me = call.caller.id
      return {
        tolvane_users: await pageOf(call, followedBy(me), { limit, offset }, isAmong(followersOf(me))),
      }
    },
  },

  'tolvane:nearby_users': {
    access: 'token',
    repeatable: true,
    args: [
      z.object({
        tolvane_user_typeless_id: id.nullable().default(null),
        lat: latitude,
        lng: longitude,
        ...paging,
      }),
    ],
    run: async (call, request) => cardsOf(call, await nearbyPeople(call, request)),
  },

  'tolvane:contactmatch_match': {
    access: 'account',
    repeatable: true,
    args: [
      z.object({
        system_country_iso: text(10),
        sim_country_iso: text(10),
        contacts: z.array(contact).max(MOST_CONTACTS).optional(),
      }),
    ],
    async run(call, { contacts }) {
      if (contacts)
        await replaceAddressBook(
          call,
          contacts.map(({ e164 }) => e164),
        )
      return matchAddressBook(call)
    },
  },
}
