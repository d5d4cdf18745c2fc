import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { headlineLayout } from '../../deal/listing/headlineLayout'
import { makeProductCellRecord } from '../../feeds/grid/productCellRecord'
import { MFText } from '../../i18n/MFText'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Bone, Skeleton, SkeletonRows } from '../../ui/states/Skeleton'
import { color, space, typography } from '../../ui/theme'

const connector = connectTo((state, { productTypedId }: { productTypedId: TypedId<'product'> }) => ({
  cell: getEntity(state, 'product', productTypedId) && makeProductCellRecord(state, productTypedId),
}))

/** Stands in for a listing's page while that loads: what the grid has shown of the listing, laid out as on the page. */
export const AwaitedListing = connector(({ cell }: ConnectedProps<typeof connector>) =>
  cell ? (
    <View>
      <View style={styles.cover}>
        {cell.imageUrl && (
          <CustomImage source={{ uri: cell.imageUrl }} tapToLoad={false} style={StyleSheet.absoluteFill} />
        )}
      </View>
      <View style={headlineLayout.headline}>
        <MFText preformatted={cell.name} style={[typography.title, headlineLayout.name]} />
        {!cell.hidePrice && <MFText preformatted={cell.formattedPriceString} style={typography.display} />}
      </View>
      <Skeleton style={styles.rest}>
        <Bone width="80%" />
        <Bone width="60%" />
      </Skeleton>
    </View>
  ) : (
    <SkeletonRows />
  ),
)

const styles = StyleSheet.create({
  cover: {
    width: '100%',
    maxWidth: 600,
    alignSelf: 'center',
    aspectRatio: 1,
    backgroundColor: color.placeholder,
  },
  rest: { gap: space.l, padding: space.l },
})
