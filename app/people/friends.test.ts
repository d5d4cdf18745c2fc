import { expect, test } from 'vitest'
import { action, type PlainAction } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import type { RootState } from '../store/currentStore'
import { addressBookReader } from './contacts/addressBookReader'
import { makeSelectPropSections } from './contacts/inviteSections'
import { type InviteFlags, offeredE164, shuffled } from './contacts/inviteWalk'
import { friends } from './friends'
import { fitItems } from './rows/DynamicItemList'

/** Contacts are called by their numbers. Of those who can be offered, a is the best known and c the least. */
const IN_DEGREES = { c: 1, 'Dr. N (work)': 0, a: 3, member: 9, b: 2 }

const match = (flags: Partial<InviteFlags> = {}) =>
  action(ActionTypes.FRIEND_PUT_CONTACTMATCH_RESPONSE, {
    contacts: Object.keys(IN_DEGREES).map((e164) => ({
      e164,
      display_name: e164,
      raw_phone_number: e164,
      given_name: '',
      middle_name: '',
      family_name: '',
      email: null,
      is_mobile: true,
    })),
    e164ToInDegreeMap: IN_DEGREES,
    e164ToTolvaneUserTypedId: { member: 'tolvane_user/1' },
    invitedE164Map: {},
    skippedE164Map: {},
    ...flags,
  })
const skip = action(ActionTypes.FRIEND_SKIP)
const rewind = action(ActionTypes.FRIEND_REWIND)
const fromCard = (e164: string) => action(ActionTypes.FRIEND_INVITE, { e164, inviteType: 'widget' })
const fromList = (e164: string) => action(ActionTypes.FRIEND_INVITE, { e164, inviteType: 'list' })

const after = (...steps: PlainAction[]) => steps.reduce(friends, friends(undefined, { type: 'start' }))

// biome-ignore format: one case a line
test.each<[string, PlainAction[], offered: string | undefined, canRewind: boolean]>([
  ['the best known who is not here comes first', [match()], 'a', false],
  ['nothing moves before a match', [skip, rewind], undefined, false],
  ['a skip can be rewound', [match(), skip], 'b', true],
  ['rewinding passes over the invited', [match(), skip, fromCard('b'), rewind], 'a', false],
  ['rewinding goes back one at a time', [match(), skip, skip, rewind], 'b', true],
  ['after the last the skipped come again', [match(), fromCard('a'), skip, skip, rewind], 'b', false],
  ['the list moves the card only for its contact', [match(), fromList('b'), fromList('a')], 'c', false],
  ['who is invited from the list is no longer skipped', [match(), skip, fromList('a')], 'b', false],
  ['the walk ends when all are invited', [match(), fromCard('a'), fromCard('b'), fromCard('c')], undefined, false],
  ['stored marks count', [match({ skippedE164Map: { a: true }, invitedE164Map: { b: true } })], 'c', true],
  ['a new match goes on after the present place', [match(), match()], 'b', false],
])('%s', (_, steps, offered, canRewind) => {
  const state = after(...steps)
  expect([offeredE164(state), state.canRewind]).toEqual([offered, canRewind])
})

test('marks of numbers that have left the address book are dropped', () => {
  expect(after(match({ invitedE164Map: { a: true, gone: true } })).invitedE164Map).toEqual({ a: true })
})

test('a shuffle loses nobody and reaches every order', () => {
  const orders = new Set(Array.from({ length: 300 }, () => shuffled(['a', 'b', 'c']).join('')))
  expect([...orders].sort()).toEqual(['abc', 'acb', 'bac', 'bca', 'cab', 'cba'])
})

test.each([
  ['', true, ['a', 'b', 'c', 'Dr. N (work)']],
  ['n (WORK', true, ['Dr. N (work)']],
  ['.', true, ['Dr. N (work)']],
  ['member', true, undefined],
  ['member', false, ['a', 'b', 'c', 'Dr. N (work)']],
])('with the keyword "%s" (applied: %s) the contacts to invite are %j', (text, applyFilter, listed) => {
  const state = {
    friends: after(match(), action(ActionTypes.FRIEND_STORE_INVITE_LIST_FILTER_KEYWORD, { text })),
  }
  const { sections } = makeSelectPropSections(applyFilter)(state as RootState)
  expect(sections[0]?.data.map(({ e164 }) => e164)).toEqual(listed)
})

test.each([
  [' 07700 900-123', '447700900123'],
  ['++1 (555) 0100', '15550100'],
  ['0049 30 1234', '4449301234'],
])('%s is normalised to %s', (written, digits) => {
  expect(addressBookReader.normalizedPhoneNumber('44', written)).toBe(digits)
})

test.each([
  { width: 300, given: 8, total: 8, shown: 4, remaining: 4 },
  { width: 298, given: 4, total: 5, shown: 4, remaining: 0 },
  { width: 297, given: 4, total: 5, shown: 3, remaining: 2 },
  { width: 300, given: 2, total: 9, shown: 2, remaining: 7 },
  { width: 100, given: 4, total: 4, shown: 0, remaining: 4 },
])('a strip of $width shows $shown of $total listings', ({ width, given, total, shown, remaining }) => {
  expect(fitItems(width, given, { itemWidth: 54, itemMarginRight: 7, itemsLength: total })).toEqual({
    shown,
    remaining,
  })
})
