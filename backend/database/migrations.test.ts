import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { migrations } from './migrations'

/**
 * The digests of all released migrations. A database that has run one never hears of a change to it: add another
 * instead.
 */
const RELEASED = {
  recordTables: '5d96193f',
  coreTables: '4d294eff',
  activityTables: '3758740c',
  linkTables: '9c36b292',
  firstData: '83964b90',
  accountTables: '74b3e784',
  feedTables: '32e2d05a',
  ringIndex: '46ad05dc',
  sessionOrigin: 'bcd88937',
  allowanceTable: '607e4a88',
  formerAddressTable: '46d3d845',
  letterTable: '395a0177',
  countedViewTable: '7826dc33',
  interestTables: '97e84638',
  chatTables: '44f1328f',
  boostTables: 'dc22f502',
  dealTables: '3a85d4d7',
  payPalTables: '2dfd8250',
  removalTable: '10a68e25',
  nearbyNewsTable: 'e8cca629',
  addressBookTables: '47828512',
  featuredListingTable: '9886f09a',
  groupIndexes: '2d7fa770',
  alertIndex: '7eecefd4',
  trendTables: '5ba4f66c',
  positionIndex: 'c8c1f61a',
  senderPlaceIndex: '13128fdd',
  listingNewsTable: '3e78512d',
  shownPlaces: '936ac2f5',
  sessionUse: '065b7263',
  unusedAssetColumn: '8596bdc6',
  knownNetworkTable: 'a3b60ac3',
  wordStems: '2d28e934',
  alertStems: 'e4d37390',
  sealedAnswers: 'fe7ceda4',
  earlierDeals: '4e7726c1',
  followingSession: 'e1bb20c5',
  mendedGroups: '35908714',
  globePoints: 'f834e62a',
  boundWords: '1a29d0af',
  payPalProgress: '24b74ff8',
  payPalFailures: '6132e099',
  assetOwnerIndex: '0dc45a2c',
  widerCells: 'f1aabee7',
  payPalWaits: '2c5cbf0a',
  listingRowIndex: 'bb3c22cf',
  offeredSearches: '518fac21',
  plainNames: 'cea7cb3f',
}

const digestOf = (statements = '') => createHash('sha256').update(statements).digest('hex').slice(0, 8)

test.each(Object.entries(RELEASED))('the released migration %s is what it was', (name, digest) => {
  expect(digestOf(migrations[name])).toBe(digest)
})
