import { asset } from '../../../contract/values'
import { uploadAssetAction } from '../../data/road/backendActions'
import type { RequestOptions } from '../../data/road/requestRoad'

/** A picture on the device. */
export interface LocalPicture {
  url: string
  size: number
}

const uploadingAs =
  (name: string) =>
  ({ url, size }: LocalPicture, options?: RequestOptions) => {
    const type = 'image/jpeg'
    const file = { url, name: 'image.jpg', type, size }
    return uploadAssetAction(asset({ name, url, contentType: type, file }), options)
  }

export const uploadProfilePic = uploadingAs('profilePic.jpg')

export const uploadProfileCoverPic = uploadingAs('profileCoverPic.jpg')
export const uploadGroupPicture = uploadingAs('image.jpg')
