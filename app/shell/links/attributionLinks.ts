import { typed } from '../../../contract/values'
import type { DeepLinkParams } from '../../../device/outside/links'
import { showLogin } from '../../account/gates/authGate'
import { meTolvaneUser } from '../../account/me/meTolvaneUser'
import { updateWithAttributes } from '../../account/me/ownRecords'
import { createSignUpUserPayload } from '../../account/signIn/signUpProfile'
import { goToMutualAid } from '../../feeds/mutualAid/mutualAidsAction'
import type { AsyncThunk, Thunk } from '../../store/action'
import { isLoggedIn } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { joinAndOpenChat } from './chatInvitations'
import { type Opening, openItemChat, openProduct, openProfile } from './destinations'
import { joinAndOpenGroup, VIA_GROUP_LINK } from './groupInvitations'

const markCampaign =
  (campaign: string, channel: string): Thunk =>
  (_dispatch, getState) => {
    if (!isLoggedIn(getState())) return
    inBackground(() => meTolvaneUser.updateCurrentUser({ campaign, channel, campaignTags: undefined }))
  }

/** Remembers what brought a person without an account in, for their sign-up. */
const keepCampaign =
  (params: DeepLinkParams): AsyncThunk =>
  async (dispatch) => {
    await storage.setBranchChannelCampaignAndTags({
      campaign: params['~campaign'] ?? null,
      channel: params['~channel'] ?? null,
      campaignTags: params['~tags']?.join(',') ?? null,
    })
    await dispatch(updateWithAttributes(await dispatch(createSignUpUserPayload())))
  }

/** An invitation waits in storage while a person without an account is asked to log in. */
const invitation =
  (open: Opening, keep: () => Promise<void>, via: string): Opening =>
  async (dispatch, getState) => {
    if (isLoggedIn(getState())) return dispatch(open)
    await keep()
    dispatch(showLogin({}, via))
    return true
  }

const openShared =
  (shareId: string, { token, ...params }: DeepLinkParams): Opening =>
  async (dispatch, getState) => {
    const [type, id] = shareId.split('/')
    if (!id) return false
    if (params.tolvane_chat && token) {
      const toChat = {
        invitedByTypedId: typed('tolvane_user', params.invited_by) ?? undefined,
        token,
        topicTypedId: typed('topic', shareId),
      }
      const keep = () => storage.setJoinChatAfterSignup(toChat)
      return dispatch(invitation(joinAndOpenChat(toChat), keep, 'join-chat-link'))
    }
    if (params.tolvane_mutual_aid) {
      await dispatch(goToMutualAid(shareId))
      return Boolean(getState().app.isMutualAidActive)
    }
    if (type === 'group' && token) {
      return dispatch(
        invitation(joinAndOpenGroup(id, token), () => storage.setJoinGroupAfterSignup(token), VIA_GROUP_LINK),
      )
    }
    if (type === 'product') {
      if (params.isExplicitShare) dispatch(markCampaign('SellItemExplicitShare', 'Facebook'))
      else dispatch(markCampaign('ProductLink', 'InApp'))
      return dispatch(openProduct(id))
    }
    if (type === 'tolvane_user') {
      dispatch(markCampaign('ProfileLink', 'InApp'))
      return dispatch(openProfile(id))
    }
    return false
  }

/** Opens what the parameters of a shared link name. Some name only a campaign. */
export const openAttributionLink =
  (params: DeepLinkParams): Opening =>
  async (dispatch, getState) => {
    if (params.tolvane_type) {
      const [type, id] = params.$canonical_identifier?.split('/') ?? []
      return type === 'topic' && id ? dispatch(openItemChat(id, 'branch_link')) : false
    }
    if (params.shareId?.includes('/')) return dispatch(openShared(params.shareId, params))
    if (params['~campaign'] && !isLoggedIn(getState())) inBackground(() => dispatch(keepCampaign(params)))
    return false
  }
