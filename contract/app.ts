import type { ChatRecordType } from './deals/chatRecords'
import type { RecordOf } from './records'
import type { LatLng, NoReply, TypedId } from './values'

export const OPERATING_SYSTEMS = ['android', 'ios'] as const
export type OperatingSystem = (typeof OPERATING_SYSTEMS)[number]

export const GEO_SOURCES = ['device', 'geoip'] as const

export type DeviceSettingsReport = {
  /** Minutes, UTC minus local. */
  timezone_offset: number
  preferred_languages: string[]
  app_version: string
  geo?: LatLng
  geo_source?: (typeof GEO_SOURCES)[number]
}

export interface AppFunctions {
  'tolvane:isVersionSupport_v2': (
    os: OperatingSystem,
    version: string,
  ) => {
    is_supported: boolean
    is_purchase_flow_supported: boolean
    is_anonymous_user_chat_supported: boolean
    is_mutual_aid_active: boolean
    is_nhs_banner_active: boolean
  }
  /** Any `message` but "OK" is a failure. */
  'tolvane:getServerTimeInSec': () => { message: string; server_time: number }
  'tolvane:online_ping': () => NoReply
  'tolvane:incrementRejectPushCount': () => NoReply
  'tolvane:sync_device_settings': (settings: DeviceSettingsReport) => NoReply
  /** Seconds since the person's last ping, call or open event connection. */
  'tolvane:get_user_last_active_diff': (userId: string) => { message: string; last_active_diff: number }
  /** In the order asked; unknown ids are missing. */
  'tolvane:queryUsersByIds': (request: { tolvaneUserTypedIds: readonly TypedId<'tolvane_user'>[] }) => {
    tolvane_users: RecordOf<'tolvane_user'>[]
  }
}

export const SHORT_LINK_KINDS = ['product', 'group', 'user'] as const
export type ShortLinkKind = (typeof SHORT_LINK_KINDS)[number]
export type LinkedKind = ShortLinkKind | ChatRecordType

/** What a link leads to. The primary pair wins where it is given. */
export type LinkTarget = { type: LinkedKind; _id: string; type_primary?: LinkedKind; _id_primary?: string }

/** What the app reads from the fragment of its address. */
export interface DeepLinkParameters {
  shareId: TypedId
  token?: string
  invited_by?: TypedId<'tolvane_user'>
  tolvane_chat?: true
  tolvane_mutual_aid?: true
  isExplicitShare?: true
}

/** The phone app opens an invitation itself, where a browser is redirected. So it gets the `parameters` this way. */
export type ResolvedLink = { ok?: LinkTarget; parameters?: DeepLinkParameters }

export interface LinkFunctions {
  /**
   * A link that leads nowhere answers without `ok`, never with an error. So does a link to a chat, except for its
   * members.
   */
  'tolvane:resolveUniversalLinkAuth': (link: string) => ResolvedLink
  /** The same without a session; never a chat. */
  'tolvane:resolveUniversalLink': (link: string) => ResolvedLink
  /** One short link for each record, with the campaign as its query. */
  'tolvane:shortenUrl': (
    kind: ShortLinkKind,
    id: string,
    campaign: { utm_channel?: string; utm_campaign: string },
  ) => { short_url: string }
}
