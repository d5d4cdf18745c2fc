import type { StyleProp, ViewStyle } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { PRODUCT_OWNER_PROFILE_PIC_SIZE } from '../store/vocabulary/layoutSizes'
import { convertUrlForImageOptimization, getProfilePicUrlOrNull } from '../ui/pictures/imageSources'
import { ProfileImage } from '../ui/pictures/ProfileImage'

interface Props {
  person: RecordOf<'tolvane_user'> | null | undefined
  size: number
  style?: StyleProp<ViewStyle>
}

/** A person's small round picture. */
export function Avatar({ person, size, style }: Props) {
  const url = getProfilePicUrlOrNull(person)
  return (
    <ProfileImage
      aria-hidden
      source={{ uri: url && convertUrlForImageOptimization(url, PRODUCT_OWNER_PROFILE_PIC_SIZE) }}
      resizeMode="cover"
      style={[{ width: size, height: size, borderRadius: size / 2, overflow: 'hidden' }, style]}
    />
  )
}
