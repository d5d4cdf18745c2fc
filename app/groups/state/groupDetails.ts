import type { ImageSourcePropType } from 'react-native'
import { blurred, LISTING_BLUR_METRES } from '../../../contract/blur'
import { geoPoint, type LatLng, type TypedId, toLatLng, typeless } from '../../../contract/values'
import { TolvaneApplication } from '../../../device/phone/application'
import { type LocalPicture, uploadGroupPicture } from '../../account/me/ownPictures'
import { currentAsker } from '../../data/cache/asker'
import { RecordFetcher } from '../../data/cache/RecordFetcher'
import * as server from '../../data/functions/groupFunctions'
import { recordQuery } from '../../data/road/recordQuery'
import { downloadStaticMap } from '../../data/road/staticMap'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { updateEntities } from '../../store/entities/entityActions'
import type { Group } from './group'

/** A prefilled picture is one of the app's own. */
type FirstPicture =
  | { image?: LocalPicture | null; isPrefillImage?: false }
  | { image: ImageSourcePropType; isPrefillImage: true }

export type NewGroup = FirstPicture & {
  /** The new group's id. Each try sends the same one, so that a lost answer does not lead to a second group. */
  draftId: string
  name: string
  description: string
  isPublic: boolean
  locationName: string
  geolocation: LatLng
  productTypedId?: TypedId<'product'> | null
}

export interface GroupEdits {
  name?: string | null
  description?: string | null
  image?: LocalPicture | null
  geolocation?: LatLng | null
  locationName?: string | null
}

/** Makes a server function's request, and stores the group that it answers. */
export const storingGroup =
  <Reply extends { group: Group }>(request: AsyncThunk<Reply>): AsyncThunk<Reply> =>
  async (dispatch) => {
    const asker = currentAsker()
    const reply = await dispatch(request)
    dispatch(updateEntities([reply.group]))
    asker.keep([reply.group])
    return reply
  }

/** Without a picture, a map of the area stands in. */
async function pictureOf({ image, isPrefillImage }: NewGroup, area: LatLng): Promise<LocalPicture> {
  if (image && !isPrefillImage) return image
  const downloaded = isPrefillImage
    ? await TolvaneApplication.unpackImage(image, 'group_image.png')
    : await downloadStaticMap(area, { zoom: '15', maptype: 'roadmap' }, 'map.png')
  if (!downloaded) throw new Error(`Cannot download ${image ? 'prefill' : 'map'} image`)
  return downloaded
}

export const createGroup =
  (wish: NewGroup): AsyncThunk<Group> =>
  async (dispatch) => {
    const { draftId, name, description, isPublic, locationName, productTypedId } = wish
    const asker = currentAsker()
    // Everybody sees a map around this point, so it must not be the founder's home.
    const geolocation = toLatLng(blurred(geoPoint(wish.geolocation), LISTING_BLUR_METRES))
    const picture = await dispatch(uploadGroupPicture(await pictureOf(wish, geolocation)))
    const { createdGroup, createdGroupChatFeed } = await dispatch(
      server.createGroup({
        assetId: picture.name,
        description,
        draftId,
        geolocation,
        isDefaultImage: false,
        isPublic,
        locationName,
        name,
        productTypedId,
      }),
    )
    dispatch(updateEntities([createdGroup, createdGroupChatFeed]))
    asker.keep([createdGroup, createdGroupChatFeed])
    dispatch(
      action(ActionTypes.GROUP_PREPEND_NEWLY_CREATED_GROUP, { groupTypedId: createdGroup.id }, { isPublic }),
    )
    return createdGroup
  }

/** What is null or unset stays as it is. The page tells of a failure itself. */
export const updateGroupInfo =
  ({
    image,
    ...changes
  }: GroupEdits & { groupTypedId: TypedId<'group'>; isDefaultImage?: boolean }): AsyncThunk =>
  async (dispatch) => {
    const picture = image && (await dispatch(uploadGroupPicture(image, { suppressErrorAlert: true })))
    await dispatch(storingGroup(server.updateGroupInfo({ ...changes, assetId: picture?.name })))
  }

export const reloadLink = (groupTypedId: TypedId<'group'>) =>
  storingGroup(server.reloadGroupLink(groupTypedId))

/** For a page that was given only the id. */
export const fetchGroup =
  (groupTypedId: TypedId<'group'>): AsyncThunk<Group | undefined> =>
  async () => {
    const query = recordQuery('group', { where: { _id: typeless(groupTypedId) } })
    const fetchPolicy = RecordFetcher.FetchPolicyRemoteOnly
    return (await new RecordFetcher().fetchWithSkygearQuery(query, { fetchPolicy }))[0]
  }

/** The group's `token` lets a link join it, and is not kept on the device. */
export const fetchGroupByWebName =
  (webName: string): AsyncThunk<Group> =>
  async (dispatch) => {
    const { group } = await dispatch(server.getGroupByWebName(webName))
    dispatch(updateEntities([{ ...group, token: undefined }]))
    return group
  }

export const fetchGroupInfo =
  ({ groupTypedId }: { groupTypedId?: TypedId<'group'> }): AsyncThunk =>
  async (dispatch) => {
    if (!groupTypedId) return
    const info = await dispatch(server.fetchGroupInfo(typeless(groupTypedId)))
    dispatch(
      action(ActionTypes.GROUP_UPSERT_STATS, {
        groupTypedId,
        memberCount: info.member_count,
        thumbUpCount: info.thumb_up_count,
        assignName: info.assign_name,
      }),
    )
  }
