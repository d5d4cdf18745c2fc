import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { priceOf } from '../../data/records/priceOf'
import { MFText } from '../../i18n/MFText'
import iconVideo from '../../img/generated/ic_cell_video.png'
import iconSelected from '../../img/generated/ic_featured_product_selected.png'
import { ListingPicture } from '../../messaging/ListingPicture'
import { Avatar } from '../../people/Avatar'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'

const AVATAR_SIZE = 37
const TOP_ROW_HEIGHT = 24

interface OwnProps {
  productTypedId: TypedId<'product'>
  width: number
  selected: boolean
  onPress(productTypedId: TypedId<'product'>): void
}

const connector = connectTo((state, { productTypedId }: OwnProps) => ({
  product: getEntity(state, 'product', productTypedId),
  me: getMe(state),
}))

/** One of my listings, to be chosen. */
export const FeaturedListingCell = connector(
  ({ product, me, width, selected, onPress }: OwnProps & ConnectedProps<typeof connector>) => {
    if (!product) return null
    const price = priceOf(product, 'withSuffix')
    return (
      <Touchable
        role="checkbox"
        aria-checked={selected}
        accessibilityLabel={[product.name, price].filter(Boolean).join(', ')}
        style={[styles.card, { width }]}
        onPress={() => onPress(product.id)}
      >
        <View style={styles.topRow}>
          <MFText
            preformatted={product.name}
            numberOfLines={1}
            maxFontSizeMultiplier={1.4}
            style={styles.name}
          />
          <MFText preformatted={price} maxFontSizeMultiplier={1.4} style={styles.price} />
        </View>
        <View style={styles.middle}>
          <ListingPicture product={product} size={width} />
          {product.is_first_media_video && <Icon source={iconVideo} style={styles.over} />}
        </View>
        <Avatar person={me} size={AVATAR_SIZE} style={styles.avatar} />
        {selected && <View style={styles.selection} />}
        <View style={[styles.middle, styles.circle]}>{selected && <Icon source={iconSelected} />}</View>
      </Touchable>
    )
  },
)

const styles = StyleSheet.create({
  card: { overflow: 'hidden', borderRadius: radius.control, backgroundColor: color.surface },
  topRow: {
    height: TOP_ROW_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingLeft: AVATAR_SIZE + 10,
    paddingRight: space.s,
  },
  name: { ...typography.caption, flex: 1, color: color.text },
  price: { ...typography.caption, fontWeight: 'bold', color: color.heading },
  middle: { alignItems: 'center', justifyContent: 'center' },
  over: { position: 'absolute' },
  avatar: { position: 'absolute', top: 5, left: 5 },
  selection: {
    position: 'absolute',
    inset: 0,
    borderRadius: radius.control,
    borderWidth: 2,
    borderColor: color.brand,
    backgroundColor: `${color.brand}33`,
  },
  circle: {
    position: 'absolute',
    top: TOP_ROW_HEIGHT + space.s,
    right: space.s,
    width: 28,
    height: 28,
    borderRadius: 14,
    borderWidth: 2,
    borderColor: color.surface,
    backgroundColor: 'rgba(0, 0, 0, 0.25)',
  },
})
