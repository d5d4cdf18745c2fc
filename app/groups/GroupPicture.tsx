import type { RecordOf } from '../../contract/records'
import defaultPicture from '../img/generated/img_inbox_group.png'
import { PRODUCT_THUMNAIL_SIZE } from '../store/vocabulary/layoutSizes'
import { CustomImage } from '../ui/pictures/CustomImage'
import { convertUrlForImageOptimization } from '../ui/pictures/imageSources'

export function GroupPicture({ group, size }: { group: RecordOf<'group'>; size: number }) {
  const url = group.image?.url
  return (
    <CustomImage
      aria-hidden
      tapToLoad={false}
      source={url ? { uri: convertUrlForImageOptimization(url, PRODUCT_THUMNAIL_SIZE) } : defaultPicture}
      resizeMode="cover"
      style={{ width: size, height: size, borderRadius: size / 2, overflow: 'hidden' }}
    />
  )
}
