import { PixelRatio, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { priceOf } from '../../data/records/priceOf'
import { isProductActive, isProductSold } from '../../data/records/productStatus'
import { MFText } from '../../i18n/MFText'
import { ListingPicture } from '../../messaging/ListingPicture'
import { getFeaturedProductTypedId } from '../../people/tolvaneUser'
import { ProductToolbar } from '../../promotion/ProductToolbar'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'

const MARGIN = space.s
const [SMALLEST_PICTURE, LARGEST_PICTURE] = [144, 205 - 2 * MARGIN]
/** What the texts need for a long word, in type of the usual size. */
const TEXT_WIDTH = 155

/**
 * The picture makes room for the texts where these are large or the screen is narrow. Where it cannot make enough, the
 * name is set smaller.
 */
const pictureSizeOn = (screenWidth: number) =>
  Math.min(LARGEST_PICTURE, Math.max(SMALLEST_PICTURE, screenWidth - TEXT_WIDTH * PixelRatio.getFontScale()))

interface OwnProps {
  tolvaneUserTypedId: TypedId<'tolvane_user'>
  onPress(productTypedId: TypedId<'product'>): void
}

const connector = connectTo((state, { tolvaneUserTypedId }: OwnProps) => ({
  product: getEntity(state, 'product', getFeaturedProductTypedId(state, tolvaneUserTypedId)),
  pictureSize: pictureSizeOn(state.device.width),
}))

/** The listing that a person has put first in their shop. */
export const FeaturedProductCell = connector(
  ({ product, pictureSize, onPress }: OwnProps & ConnectedProps<typeof connector>) => {
    if (!product || !(isProductActive(product) || isProductSold(product))) return null
    const price = priceOf(product)
    return (
      <View style={styles.cell}>
        <Touchable hasText style={styles.card} onPress={() => onPress(product.id)}>
          <ListingPicture
            product={product}
            size={pictureSize}
            style={[styles.picture, { minHeight: pictureSize }]}
          />
          <View style={styles.texts}>
            <MFText mfKey="page.profile.label.featured" maxFontSizeMultiplier={1.4} style={styles.badge} />
            <MFText
              preformatted={product.name}
              numberOfLines={3}
              style={[pictureSize === SMALLEST_PICTURE ? typography.small : typography.body, styles.name]}
            />
            {price !== '' && <MFText preformatted={price} numberOfLines={1} style={typography.title} />}
            {!isProductActive(product) && (
              <MFText mfKey="interface.deal_status.sold" style={typography.small} />
            )}
          </View>
        </Touchable>
        <View style={[styles.toolbar, { width: pictureSize }]}>
          <ProductToolbar
            productTypedId={product.id}
            via="featuredproductcell"
            shareEventVia="my_shop_feature_cell"
          />
        </View>
      </View>
    )
  },
)

const styles = StyleSheet.create({
  cell: { marginHorizontal: 3.5, marginTop: MARGIN, marginBottom: space.xs },
  card: {
    flexDirection: 'row',
    overflow: 'hidden',
    borderRadius: radius.card,
    backgroundColor: color.surface,
  },
  // As high as the texts beside it, if these need more.
  picture: { height: 'auto' },
  texts: { flex: 1, justifyContent: 'center', gap: space.s, padding: space.m },
  badge: {
    ...typography.caption,
    alignSelf: 'flex-start',
    overflow: 'hidden',
    padding: space.xs,
    borderRadius: radius.control,
    fontWeight: 'bold',
    color: color.brandText,
    backgroundColor: color.brandSoft,
  },
  name: { color: color.heading },
  toolbar: {
    position: 'absolute',
    left: 0,
    bottom: 0,
    height: TOUCH_TARGET,
    pointerEvents: 'box-none',
  },
})
