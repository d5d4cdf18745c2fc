import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { priceOf } from '../../data/records/priceOf'
import { InfoBand } from '../../feeds/grid/InfoBand'
import iconShare from '../../img/generated/ic_cell_share.png'
import iconVideo from '../../img/generated/ic_cell_video.png'
import { Avatar } from '../../people/Avatar'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { PRODUCT_THUMNAIL_SIZE } from '../../store/vocabulary/layoutSizes'
import { IconButton } from '../../ui/buttons/IconButton'
import { SelectionIcon } from '../../ui/forms/SelectionIcon'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space } from '../../ui/theme'

interface OwnProps {
  productTypedId: TypedId<'product'>
  mode: 'select' | 'view'
  selected: boolean
  onPress(productTypedId: TypedId<'product'>): void
  onPressShareButton?(productTypedId: TypedId<'product'>): void
}

const connector = connectTo((state, { productTypedId }: OwnProps) => ({
  product: getEntity(state, 'product', productTypedId),
  me: getMe(state),
}))

function Cell({
  product,
  me,
  mode,
  selected,
  onPress,
  onPressShareButton,
}: OwnProps & ConnectedProps<typeof connector>) {
  if (!product) return null
  const url = product.firstProductImage?.url
  const price = priceOf(product, 'withSuffix')
  return (
    <>
      <Touchable
        accessibilityLabel={[product.name, price].filter(Boolean).join(', ')}
        {...(mode === 'select' && { role: 'checkbox', 'aria-checked': selected })}
        style={styles.card}
        onPress={() => onPress(product.id)}
      >
        <View style={styles.photo}>
          {url && (
            <CustomImage
              aria-hidden
              tapToLoad={false}
              source={{ uri: convertUrlForImageOptimization(url, PRODUCT_THUMNAIL_SIZE) }}
              resizeMode="cover"
              style={StyleSheet.absoluteFill}
            />
          )}
          {product.is_first_media_video && <Icon source={iconVideo} />}
          <Avatar person={me} size={26} style={styles.owner} />
          {mode === 'select' && (
            <View style={styles.mark}>
              <SelectionIcon selected={selected} />
            </View>
          )}
        </View>
        <InfoBand name={product.name} price={price} />
        {selected && <View style={styles.chosen} />}
      </Touchable>
      {mode === 'view' && (
        <IconButton
          source={iconShare}
          mfKeyLabel="interface.share_listing"
          mfArgsLabel={{ NAME: product.name }}
          style={styles.share}
          onPress={() => onPressShareButton?.(product.id)}
        />
      )}
    </>
  )
}

/** One of my listings, to be chosen or opened. */
export const SelectableProductListCell = connector(Cell)

const styles = StyleSheet.create({
  card: { borderRadius: radius.control, overflow: 'hidden', backgroundColor: color.surface },
  photo: { aspectRatio: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: color.hairline },
  owner: { position: 'absolute', right: 6, bottom: 6, borderWidth: 1.5, borderColor: color.surface },
  mark: {
    position: 'absolute',
    top: space.s,
    right: space.s,
    borderRadius: radius.chip,
    backgroundColor: color.surface,
  },
  share: { position: 'absolute', top: space.xs, right: space.xs },
  chosen: {
    position: 'absolute',
    inset: 0,
    borderWidth: 2,
    borderRadius: radius.control,
    borderColor: color.brand,
  },
})
