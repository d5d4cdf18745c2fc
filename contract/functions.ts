import type { AccountFunctions } from './account'
import type { AppFunctions, LinkFunctions } from './app'
import type { ChatFunctions } from './chats'
import type { DealFunctions } from './deals'
import type { FeedFunctions } from './feeds'
import type { GroupFunctions } from './groups'
import type { LikeFunctions, ListingFunctions, ShopFunctions, ViewFunctions } from './listings'
import type { MutualAidFunctions } from './mutualAid'
import type { PayPalFunctions } from './payPal'
import type { SearchAlertFunctions } from './searchAlerts'
import type { SocialFunctions } from './social'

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
