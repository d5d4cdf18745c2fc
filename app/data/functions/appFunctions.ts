import type { OperatingSystem } from '../../../contract/app'
import type { TypedId } from '../../../contract/values'
import { skygearLambdaAction } from '../road/backendActions'
import type { RequestOptions } from '../road/requestRoad'
import { passing, quietly, shaped } from './functionWrappers'

type Quiet = Pick<RequestOptions, 'suppressErrorAlert'>

export const checkCurrentVersionIsSupported = shaped(
  ({ os, currentVersion, suppressErrorAlert }: { os: OperatingSystem; currentVersion: string } & Quiet) =>
    skygearLambdaAction('tolvane:isVersionSupport_v2', [os, currentVersion], { suppressErrorAlert }),
  (reply) => ({
    isAppSupported: reply.is_supported,
    isPurchaseFlowSupported: reply.is_purchase_flow_supported,
    isAnonymousUserChatSupported: reply.is_anonymous_user_chat_supported,
    isMutualAidActive: reply.is_mutual_aid_active,
    isNHSBannerActive: reply.is_nhs_banner_active,
  }),
)

export const getServerTimeInMillis = shaped(
  (options?: Quiet) => skygearLambdaAction('tolvane:getServerTimeInSec', [], options),
  ({ message, server_time }) => {
    if (message !== 'OK') throw new Error('The back end did not tell its time')
    return server_time * 1000
  },
)

export const onlinePing = (options?: Quiet) => skygearLambdaAction('tolvane:online_ping', [], options)

export const incrementRejectPushCount = (options?: Quiet) =>
  skygearLambdaAction('tolvane:incrementRejectPushCount', [], options)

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
export const shortenUrl = passing('tolvane:shortenUrl')
