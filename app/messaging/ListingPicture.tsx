import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import type { RecordOf } from '../../contract/records'
import iconNoPhoto from '../img/generated/ic_cell_no_photo.png'
import { PRODUCT_THUMNAIL_SIZE } from '../store/vocabulary/layoutSizes'
import { CustomImage } from '../ui/pictures/CustomImage'
import { convertUrlForImageOptimization } from '../ui/pictures/imageSources'
import { color } from '../ui/theme'

interface Props {
  product: RecordOf<'product'>
  size: number
  style?: StyleProp<ViewStyle>
}

/** A listing's first picture, cut to a square. The text beside it names it. */
export function ListingPicture({ product, size, style }: Props) {
  const url = product.firstProductImage?.url
  return (
    <CustomImage
      aria-hidden
      tapToLoad={false}
      source={url ? { uri: convertUrlForImageOptimization(url, PRODUCT_THUMNAIL_SIZE) } : iconNoPhoto}
      resizeMode={url ? 'cover' : 'center'}
      style={[styles.picture, { width: size, height: size }, style]}
    />
  )
}

const styles = StyleSheet.create({ picture: { overflow: 'hidden', backgroundColor: color.placeholder } })
