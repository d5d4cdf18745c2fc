/*
 * Finds the address of a record's picture, with a bundled avatar for people who have none, and
 * rewrites back-end addresses to ask for a resized copy.
 */
import type { ImageSourcePropType } from 'react-native'
import type { Asset } from '../../../contract/values'
import defaultAvatar from '../../img/generated/dummy_avatar_with_placeholder.png'

type WithAsset<Field extends string> =
  { readonly [Name in Field]?: Pick<Asset, 'url'> | null } | null | undefined

/**
 * `NoInfer` makes `field` alone decide the type, so the record is checked against that name.
 */
export function getAssetUrlOrNull<Field extends string>(
  record: WithAsset<NoInfer<Field>>,
  field: Field,
): string | null {
  // `||` turns an empty address into null, too.
  return record?.[field]?.url || null
}

export const getProfilePicUrlOrNull = (user: WithAsset<'profilePic'>) => getAssetUrlOrNull(user, 'profilePic')

export const createDefaultProfilePicImageSource = (): ImageSourcePropType => defaultAvatar

export function createProfilePicImageSource(user: WithAsset<'profilePic'>): ImageSourcePropType {
  const uri = getProfilePicUrlOrNull(user)
  return uri ? { uri } : defaultAvatar
}

export interface PictureSize {
  width: number
  height: number
}

/** The address of a resized copy of a back-end picture. Files on the device have none and stay as they are. */
export function convertUrlForImageOptimization(url: string, size?: PictureSize): string {
  const [, origin, path] = /^(https?:\/\/[^/?#]+)([^#]*)/i.exec(url) ?? []
  if (!origin) return url
  const sizeStep = size?.width && size.height ? `/s${size.width}x${size.height}` : ''
  return `${origin}/cs420${sizeStep}${path}`
}
