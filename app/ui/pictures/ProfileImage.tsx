/*
 * Falls back to the bundled avatar when the address is missing, null or empty, and leaves all else
 * to `CustomImage`.
 */
import defaultAvatar from '../../img/generated/dummy_avatar.png'
import { CustomImage, type CustomImageProps } from './CustomImage'

type Props = Omit<CustomImageProps, 'source'> & { source?: { uri?: string | null } }

/** A person's picture, or the default one. */
export function ProfileImage({ source, ...imageProps }: Props) {
  return <CustomImage {...imageProps} source={source?.uri ? { uri: source.uri } : defaultAvatar} />
}
