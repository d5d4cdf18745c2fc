import type { OperatingSystem } from '../../../contract/app'
import type { TypedId } from '../../../contract/values'
import { passing, quietly, shaped } from './functionWrappers'

export const checkCurrentVersionIsSupported = shaped(
  ({ os, currentVersion }: { os: OperatingSystem; currentVersion: string }) =>
    quietly('tolvane:isVersionSupport_v2')(os, currentVersion),
  (reply) => ({
    isAppSupported: reply.is_supported,
    isPurchaseFlowSupported: reply.is_purchase_flow_supported,
    isAnonymousUserChatSupported: reply.is_anonymous_user_chat_supported,
    isMutualAidActive: reply.is_mutual_aid_active,
    isNHSBannerActive: reply.is_nhs_banner_active,
  }),
)

export const getServerTimeInMillis = shaped(
  quietly('tolvane:getServerTimeInSec'),
  ({ message, server_time }) => {
    if (message !== 'OK') throw new Error('The back end did not tell its time')
    return server_time * 1000
  },
)

export const onlinePing = quietly('tolvane:online_ping')
export const incrementRejectPushCount = quietly('tolvane:incrementRejectPushCount')

export const queryTolvaneUserByIds = shaped(
  (tolvaneUserTypedIds: readonly TypedId<'tolvane_user'>[]) =>
    quietly('tolvane:queryUsersByIds')({ tolvaneUserTypedIds }),
  (reply) => reply.tolvane_users,
)

export const queryTolvaneUserById = shaped(
  (userTypedId: TypedId<'tolvane_user'>) => queryTolvaneUserByIds([userTypedId]),
  ([user]) => {
    if (!user) throw new Error('user not found')
    return user
  },
)

export const syncDeviceSettings = quietly('tolvane:sync_device_settings')
export const queryTolvaneUserLastActiveDiff = quietly('tolvane:get_user_last_active_diff')
export const resolveUniversalLinkAuth = passing('tolvane:resolveUniversalLinkAuth')
export const resolveUniversalLink = passing('tolvane:resolveUniversalLink')
export const shortenUrl = quietly('tolvane:shortenUrl')
