import type { RecordOf } from '../../contract/records'
import type { TypedId } from '../../contract/values'
import { NativeShareModule } from '../../device/outside/share'
import { platform } from '../../device/phone/platform'
import { appConfig } from '../config/appConfig'
import { mutualAidById } from '../data/functions/mutualAidFunctions'
import { v2_getProductLink, v2_getUserLink } from '../data/shareLinks'
import type { AsyncThunk } from '../store/action'
import type { RootState } from '../store/currentStore'
import { getMe, getMyTypedId } from '../store/currentUser'
import {
  getEntity,
  getOptimisticTopicByCompositeKey,
  getTopicTypedIdToBranchPath,
} from '../store/entities/entitySelectors'
import { EventTracking, type TrackingAttributes } from '../store/tracking/eventTracking'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { SHARE_TOLVANE_LINK } from '../store/vocabulary/links'
import {
  explainPasting,
  maySavePictures,
  sendPictureToInstagram,
  shareProductFirstMediaViaInstagram,
  shareProductMediaViaInstagram,
} from './instagramShare'
import type { ShareChannel } from './shareChannels'
import { type ShareKind, type ShareSubject, sharePayloadOf } from './sharePayloads'

export interface ShareOutcome {
  completed: boolean
}

const send = (kind: ShareKind, channel: ShareChannel, subject: ShareSubject): Promise<ShareOutcome> =>
  NativeShareModule.shareWithPayload(sharePayloadOf(kind, channel, subject))

export const deepLinkOf = (branchPath: string | null | undefined) =>
  branchPath ? new URL(branchPath, appConfig.branchRootUrl).href : ''

const myName = (state: RootState) => getMe(state)?.displayFullName

/** Reports that a share begins and, when the person went through with it, that it was completed. */
const reported =
  (
    [begun, completed]: [string, string],
    attributes: TrackingAttributes,
    share: () => Promise<ShareOutcome>,
  ): AsyncThunk =>
  async (dispatch) => {
    dispatch(tagEvent(begun, attributes))
    if ((await share()).completed) dispatch(tagEvent(completed, attributes))
  }

const shareGroup =
  (channel: ShareChannel, groupTypedId: TypedId<'group'>): AsyncThunk =>
  async (dispatch, getState) => {
    const group = getEntity(getState(), 'group', groupTypedId)
    if (!group) return
    const isCopy = channel === 'copy_link'
    EventTracking.tagEvent(TRACKING_EVENTS.EVENT_SHARE_A_GROUP, { platform: isCopy ? 'copy link' : channel })
    const { completed } = await send('group', channel, {
      URL: deepLinkOf(group.branch_path),
      NAME: group.name,
      SENDER_FULL_NAME: myName(getState()),
    })
    if (completed && !isCopy)
      dispatch(tagEvent(TRACKING_EVENTS.EVENT_SUCCESSFULLY_SHARED_A_GROUP, { platform: channel }))
  }

/** Invites into the chat about a listing. Without a topic's id it is the chat in which I am the buyer. */
const shareChat =
  (
    channel: ShareChannel,
    topicTypedId: TypedId<'topic'> | null,
    productTypedId: TypedId<'product'>,
  ): AsyncThunk =>
  async (dispatch, getState) => {
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_INVITE_USERS_TO_CHATROOM, { via: channel }))
    const state = getState()
    const topic = topicTypedId
      ? getEntity(state, 'topic', topicTypedId)
      : getOptimisticTopicByCompositeKey(state, { productTypedId, buyerTypedId: getMyTypedId(state) }).entity
    if (!topic) return
    await send('chat', channel, {
      URL: deepLinkOf(getTopicTypedIdToBranchPath(state, topic.id)),
      PRODUCT_NAME: getEntity(state, 'product', topic.product.id)?.name,
      SENDER_FULL_NAME: myName(state),
    })
  }

const shareTolvaneWithLink = (channel: ShareChannel, via: string): AsyncThunk =>
  reported(
    [TRACKING_EVENTS.EVENT_GENERAL_APP_INVITE_USERS, TRACKING_EVENTS.EVENT_GENERAL_APP_INVITED_USERS],
    { platform: platform.OS, via },
    () => send('app', channel, { URL: SHARE_TOLVANE_LINK }),
  )

const shareUser =
  (channel: ShareChannel, user: RecordOf<'tolvane_user'>, isMe = false): AsyncThunk =>
  async (dispatch) => {
    const subject = { URL: await v2_getUserLink({ channel, item: user }), NAME: user.displayFullName }
    await dispatch(
      reported(
        [TRACKING_EVENTS.EVENT_SHARE_USER_PROFILE, TRACKING_EVENTS.EVENT_SHARED_USER_PROFILE],
        { platform: platform.OS },
        async () => {
          if (channel === 'instagram')
            await dispatch(explainPasting('view.share.instagram.alert.content.url_copied_to_clipboard'))
          return send(isMe ? 'me' : 'other_user', channel, subject)
        },
      ),
    )
  }

const shareMyTolvanePage = (channel: ShareChannel, user: RecordOf<'tolvane_user'>) =>
  shareUser(channel, user, true)

/** Does not report the share. Its callers do, since they know where the listing was shared from. */
const shareProduct =
  (channel: ShareChannel, productTypedId: TypedId<'product'>): AsyncThunk<ShareOutcome> =>
  async (_, getState) => {
    const product = getEntity(getState(), 'product', productTypedId)
    if (!product) return { completed: false }
    const kind = product.owner.id === getMyTypedId(getState()) ? 'my_item' : 'other_user_item'
    const URL = await v2_getProductLink({ channel, item: product })
    return send(kind, channel, { URL, PRODUCT_NAME: product.name })
  }

/** Returns whether the post was handed over. */
const shareMutualAid =
  (channel: ShareChannel, postTypedId: TypedId<'product'>): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    if (channel === 'direct_chat') return false
    const post = await dispatch(mutualAidById(postTypedId))
    if (!post.owner) return false

    if (channel === 'instagram') {
      const pictureUrl = (post.screenshot_share ?? post.screenshot)?.url
      if (pictureUrl && (await dispatch(maySavePictures()))) await sendPictureToInstagram(pictureUrl)
    } else await send('mutual_aid', channel, { URL: deepLinkOf(post.branch_path) })

    const whose = post.owner.id === getMyTypedId(getState()) ? 'MY' : 'OTHERS'
    dispatch(tagEvent(TRACKING_EVENTS[`EVENT_SHARED_${whose}_MUTUAL_AID`]))
    return true
  }

interface UrlShare {
  channel: ShareChannel
  url: string
  title?: string
  message?: string
}

const shareUrl =
  ({ message, ...share }: UrlShare): AsyncThunk<ShareOutcome> =>
  () =>
    NativeShareModule.shareWithPayload({ ...share, content: message })

export const shareAction = {
  shareGroup,
  shareChat,
  shareTolvaneWithLink,
  shareUser,
  shareMyTolvanePage,
  shareProduct,
  shareMutualAid,
  shareProductMediaViaInstagram,
  shareProductFirstMediaViaInstagram,
  shareUrl,
}
