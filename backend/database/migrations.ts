import { formerAddressTable } from '../accounts/emailAddresses'
import { knownNetworkTable } from '../accounts/knownNetworks'
import { senderPlaceIndex } from '../accounts/leaving'
import { formerPasswordTable } from '../accounts/passwords'
import { alertIndex, alertStems } from '../alerts/matching'
import { allowanceTable } from '../api/allowances'
import { sealedAnswers } from '../api/keptAnswers'
import { assetOwnerIndex } from '../assets/assets'
import { unusedAssetColumn } from '../assets/unusedAssets'
import { listingRowIndex } from '../chats/inboxRows'
import { chatTables } from '../chats/notices'
import { earlierDeals } from '../chats/topics'
import { dealTables } from '../deals/clock'
import { offeredSearches, trendTables } from '../feeds/trendingSearches'
import { boundWords, wordStems } from '../feeds/words'
import { groupIndexes, mendedGroups } from '../groups/lists'
import { linkTables } from '../links/links'
import { nearbyNewsTable, positionIndex } from '../listings/announcing'
import { boostTables } from '../listings/boosts'
import { interestTables } from '../listings/interest'
import { removalTable } from '../listings/removal'
import { countedViewTable } from '../listings/views'
import { letterTable } from '../notices/delivery'
import { listingNewsTable } from '../notices/weeklyNews'
import {
  payPalFailures,
  payPalNews,
  payPalProgress,
  payPalSessions,
  payPalTables,
  payPalWaits,
} from '../payPal/payPalTables'
import { featuredListingTable } from '../people/featuredListing'
import { followingSession, sessionOrigin, sessionUse } from '../people/sessions'
import { shownPlaces, widerCells } from '../people/shownPlaces'
import { plainNames } from '../people/storedNames'
import { globePoints } from '../places/globe'
import { addressBookTables } from '../social/addressBooks'
import { accountTables } from './accountTables'
import { activityTables } from './activityTables'
import { coreTables } from './coreTables'
import { feedTables, ringIndex } from './feedTables'
import { recordTables } from './recordTables'

/** Applied in this order, each once. One that has been released is never edited: add another. */
export const migrations: Record<string, string> = {
  recordTables,
  coreTables,
  activityTables,
  linkTables,
  firstData: 'create table first_data (part text primary key)',
  accountTables,
  feedTables,
  ringIndex,
  sessionOrigin,
  allowanceTable,
  formerAddressTable,
  letterTable,
  countedViewTable,
  interestTables,
  chatTables,
  boostTables,
  dealTables,
  payPalTables,
  removalTable,
  nearbyNewsTable,
  addressBookTables,
  featuredListingTable,
  groupIndexes,
  alertIndex,
  trendTables,
  positionIndex,
  senderPlaceIndex,
  listingNewsTable,
  shownPlaces,
  sessionUse,
  unusedAssetColumn,
  knownNetworkTable,
  wordStems,
  alertStems,
  sealedAnswers,
  earlierDeals,
  followingSession,
  mendedGroups,
  globePoints,
  boundWords,
  payPalProgress,
  payPalFailures,
  assetOwnerIndex,
  widerCells,
  payPalWaits,
  listingRowIndex,
  offeredSearches,
  plainNames,
  payPalSessions,
  linkAddress: `
    alter table account_link add column address text;
    update account_link set address = coalesce(
      case when purpose <> 'verify-email' then
        (select address from former_address former where former.person_id = _id) end,
      nullif(email, ''), username)
    from priv_user where _id = person_id`,
  endedLogins: 'alter table social_identity add column is_ended boolean not null default false',
  // An address that was never verified has no rights once it was changed.
  unverifiedFormer: `
    delete from former_address where not is_verified;
    alter table former_address alter column is_verified set default true`,
  formerPasswordTable,
  payPalNews,
}
