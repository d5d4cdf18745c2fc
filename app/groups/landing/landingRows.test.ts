import { expect, test } from 'vitest'
import { landingRows } from './landingRows'

type Facts = Parameters<typeof landingRows>[0]

const NOTHING: Facts = {
  nearby: {},
  myGroups: [],
  hasGroupsToCome: false,
  contacts: null,
  nearbyUsers: [{ tolvaneUserTypedId: 'tolvane_user/neighbour', productTypedIds: [] }],
  isMineFirst: false,
}

type Changes = Partial<Facts>

function keysBetween(first: string, last: string | null, changes: Changes) {
  const keys = landingRows({ ...NOTHING, ...changes }).map(({ key }) => key)
  return keys.slice(keys.indexOf(first) + 1, last ? keys.indexOf(last) : undefined)
}

test.each<[Changes, string[]]>([
  [{}, []],
  [{ nearby: { school: ['s'] } }, ['nearbySchoolGroupHeader', 'nearbySchoolGroupList']],
  [
    { nearby: { school: [], university: ['u'] } },
    ['nearbyUniversityGroupHeader', 'nearbyUniversityGroupList'],
  ],
])('a kind of group has a strip only where there is one: %j', (changes, keys) =>
  expect(keysBetween('popluarGroupList', 'productsWithTeamHeader', changes)).toEqual(keys),
)

test.each<[Changes, string[]]>([
  [{}, ['myGroupsEmpty']],
  [{ hasGroupsToCome: true }, ['myGroupsToCome']],
  [{ myGroups: [{ id: 'group/choir' }], hasGroupsToCome: true }, ['group/choir', 'myGroupsToCome']],
  [{ myGroups: [{ id: 'group/choir' }] }, ['group/choir']],
])('I am told that I have no group only once that is known: %j', (changes, keys) =>
  expect(keysBetween('myGroupsHeader', 'buildHeader', changes)).toEqual(keys),
)

test.each<[Changes, string[]]>([
  [{}, ['buildSectionNearbyUsersHeader', 'tolvane_user/neighbour']],
  [{ contacts: [] }, ['buildSectionInviteHeader']],
  [{ contacts: [{ e164: '+447700900123' }] }, ['buildSectionInviteHeader', '+447700900123']],
])('contacts take the place of the people nearby: %j', (changes, keys) =>
  expect(keysBetween('buildHeader', null, changes)).toEqual(keys),
)
