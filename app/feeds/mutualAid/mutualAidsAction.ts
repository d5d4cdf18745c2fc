import { isRecord, type RecordOf } from '../../../contract/records'
import { asset, type LatLng, sameIds } from '../../../contract/values'
import type { DetailedLocation } from '../../../device/places/geo'
import { requireAuth } from '../../account/gates/authGate'
import * as server from '../../data/functions/mutualAidFunctions'
import { uploadAssetAction } from '../../data/road/backendActions'
import { presentModal, push } from '../../navigation/navigationAction'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getMyTypedId } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { getEntity } from '../../store/entities/entitySelectors'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { type HelpWith, type MutualAidPost, serializeMutualAid } from './serializeMutualAid'

export interface MutualAidRequest {
  countryCode?: string
  city?: string
  detailedLocation: DetailedLocation
  geo: LatLng
  helpWith: HelpWith
  /** Local addresses of the two pictures. */
  screenshotUri: string
  screenshotShareUri: string
}

const applyCustomLocation = (location: LatLng) =>
  action(ActionTypes.MUTUAL_AIDS_APPLY_CUSTOM_LOCATION, { location })

function uploadPicture(name: string, url: string, usualKilobytes: number) {
  const file = { url, name: 'image.png', type: 'image/png', size: usualKilobytes * 1024 }
  return uploadAssetAction(asset({ name, url, contentType: file.type, file }))
}

const submitMutualAid =
  ({ helpWith, detailedLocation, ...request }: MutualAidRequest): AsyncThunk<MutualAidPost | null> =>
  async (dispatch) => {
    const picture = await dispatch(uploadPicture('mutualAid.png', request.screenshotUri, 121))
    const sharePicture = await dispatch(uploadPicture('mutualAid-share.png', request.screenshotShareUri, 350))
    const reply = await dispatch(
      server.submitMutualAid({
        geo: request.geo,
        country_code: request.countryCode,
        city: request.city,
        screenshot: picture.name,
        screenshot_share: sharePicture.name,
        help_with_shopping: helpWith.shopping,
        help_with_mail: helpWith.mail,
        help_with_chat: helpWith.chat,
        help_with_supplies: helpWith.supplies,
        detailed_location: {
          postal_code: detailedLocation.postalCode,
          location: detailedLocation.formattedAddress,
          street: detailedLocation.route,
        },
      }),
    )
    const mutualAid = serializeMutualAid(reply.mutual_aid)
    dispatch(action(ActionTypes.MUTUAL_AIDS_UPDATE_MY_MUTUAL_AID, { mutualAid }))
    return mutualAid
  }

const deleteMutualAid = (): AsyncThunk => async (dispatch) => {
  await dispatch(server.deleteMutualAid())
  dispatch(action(ActionTypes.MUTUAL_AIDS_UPDATE_MY_MUTUAL_AID, { mutualAid: null }))
}

const startMutualAidDirectTopic =
  (mutualAid: MutualAidPost): AsyncThunk<RecordOf<'direct_topic'>> =>
  async (dispatch, getState) => {
    const chat = await dispatch(server.mutualAidsStartDirectTopic(mutualAid.id))
    dispatch(updateEntities([chat], { unconditional: true }))
    return getEntity(getState(), 'direct_topic', chat.id) ?? chat
  }

const openPost =
  (id: string | null): AsyncThunk =>
  async (dispatch, getState) => {
    const myTypedId = getMyTypedId(getState())
    const reply = await dispatch(server.mutualAidById(id))
    const mutualAid = serializeMutualAid(isRecord(reply) ? reply : null)
    if (mutualAid && !sameIds(mutualAid.owner.id, myTypedId)) {
      const chat = await dispatch(startMutualAidDirectTopic(mutualAid))
      dispatch(push(PAGE_NAMES.DIRECT_CHAT_PAGE, { directTopicTypedId: chat.id, fromMutualAid: true }))
      return
    }
    if (mutualAid) dispatch(tagEvent(TRACKING_EVENTS.EVENT_EDIT_MUTUAL_AID))
    dispatch(presentModal(PAGE_NAMES.FEED_EDIT_MUTUAL_AIDS_PAGE, { mutualAid }))
  }

/**
 * Opens the chat with the author of a post, or the form for my own. Without an id it is my own, written or not.
 * A cell with a `$type` is the cover, which holds no post.
 */
export const goToMutualAid =
  (id: string | null = null, { $type }: { $type?: string } = {}): AsyncThunk =>
  async (dispatch, getState) => {
    if (!getState().app.isMutualAidActive) return
    const open = () => ($type ? undefined : dispatch(openPost(id)))
    await dispatch(requireAuth({ via: 'mutual_aid', dialog: { fromMutualAid: true } }, open))
  }

export const mutualAidsAction = {
  applyCustomLocation,
  submitMutualAid,
  deleteMutualAid,
  goToMutualAid,
  startMutualAidDirectTopic,
}
