import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import iconLike from '../../img/generated/ic_item_like.png'
import iconLiked from '../../img/generated/ic_item_liked.png'
import { IconButton } from '../../ui/buttons/IconButton'

interface Props {
  isLiked: boolean
  iconSize: number
  disabled?: boolean
  style?: StyleProp<ViewStyle>
  onPress(): void
}

export const LikeButton = ({ isLiked, style, ...button }: Props) => (
  <IconButton
    {...button}
    role="checkbox"
    aria-checked={isLiked}
    mfKeyLabel="interface.save_item"
    source={isLiked ? iconLiked : iconLike}
    style={[styles.undimmed, style]}
  />
)

// An owner cannot press the heart, but it still heads the row of likes.
const styles = StyleSheet.create({ undimmed: { opacity: 1 } })
