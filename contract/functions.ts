import type { AppFunctions, LinkFunctions } from './app'
import type { ChatFunctions } from './deals/chats'
import type { DealFunctions } from './deals/deals'
import type { PayPalFunctions } from './deals/payPal'
import type { GroupFunctions } from './groups/groups'
import type { MutualAidFunctions } from './groups/mutualAid'
import type { FeedFunctions } from './listings/feeds'
import type { LikeFunctions, ListingFunctions, ShopFunctions, ViewFunctions } from './listings/listings'
import type { SearchAlertFunctions } from './listings/searchAlerts'
import type { AccountFunctions } from './people/account'
import type { SocialFunctions } from './people/social'

/**
 * Every server function, with its positional arguments and its reply. An absent key means "not given", null
 * is a value. Keys ending in `_typed_id` hold typed ids, other ids are typeless; the back end takes either.
 */
export interface ServerFunctions
  extends AppFunctions,
    LinkFunctions,
    AccountFunctions,
    FeedFunctions,
    LikeFunctions,
    ViewFunctions,
    ListingFunctions,
    ShopFunctions,
    ChatFunctions,
    DealFunctions,
    PayPalFunctions,
    GroupFunctions,
    SocialFunctions,
    SearchAlertFunctions,
    MutualAidFunctions {}

export type FunctionName = keyof ServerFunctions
export type ArgumentsOf<Name extends FunctionName> = Parameters<ServerFunctions[Name]>
export type ReplyOf<Name extends FunctionName> = ReturnType<ServerFunctions[Name]>
