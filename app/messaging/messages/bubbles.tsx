import { Pressable, StyleSheet, Text, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { copyText } from '../../../device/outside/clipboard'
import { receiveLink } from '../../../device/outside/links'
import { openUrl } from '../../../device/outside/openUrl'
import { isProductJob } from '../../data/records/productStatus'
import { baseText } from '../../i18n/baseText'
import { MFText } from '../../i18n/MFText'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { presentModal, push } from '../../navigation/navigationAction'
import { ProductToolbar } from '../../promotion/ProductToolbar'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'
import { IMAGE_PLACEHOLDER_COLOR_A } from '../../store/vocabulary/colors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { ListingPicture } from '../ListingPicture'
import { cellStyles } from './cellStyles'
import { isOfApp, splitAtWebAddresses } from './webAddresses'

const PICTURE_WIDTH = 220
/** Height by width; a picture beyond these is cropped. */
const SHAPES = { flattest: 0.4, tallest: 1.5 }
const ARROW_CORNER = 3

/** Other people's pages open outside, where the browser tells whose they are. */
const openAddress = (url: string) => (isOfApp(url) ? receiveLink(url) : openUrl(url))

const offerToCopy = (text: string) =>
  store.dispatch(actionSheetAction.show({ items: [{ mfKey: 'verb.copy', callback: () => copyText(text) }] }))

const withLinks = (text: string) =>
  splitAtWebAddresses(text).map((piece, place) =>
    place % 2 === 0 ? (
      piece
    ) : (
      <Text key={place} role="link" style={cellStyles.link} onPress={() => openAddress(piece)}>
        {piece}
      </Text>
    ),
  )

export function TextBubble({ text, isMine, hasArrow }: { text: string; isMine: boolean; hasArrow: boolean }) {
  const arrow = hasArrow && (isMine ? styles.arrowRight : styles.arrowLeft)
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      style={[cellStyles.sheet, styles.bubble, isMine && styles.mine, arrow]}
      onLongPress={() => offerToCopy(text)}
    >
      <Text style={[baseText, styles.text]}>{withLinks(text)}</Text>
    </Pressable>
  )
}

/** A picture has its size before it has loaded, so nothing moves when it comes. */
export function PictureBubble({ message, senderName }: { message: RecordOf<'message'>; senderName: string }) {
  const { image, image_width: width, image_height: height, createdAt } = message
  const uri = image?.file?.url || convertUrlForImageOptimization(image?.url ?? '')
  const shape = width && height ? Math.min(Math.max(height / width, SHAPES.flattest), SHAPES.tallest) : 1
  const open = () =>
    store.dispatch(
      presentModal(PAGE_NAMES.IMAGE_GALLERY_PAGE, {
        images: [{ uri }],
        isModal: true,
        shouldShowPageCount: true,
        names: [senderName],
        times: [createdAt],
      }),
    )
  return (
    <Touchable mfKeyLabel="interface.chat.picture_from" mfArgsLabel={{ NAME: senderName }} onPress={open}>
      <CustomImage
        source={{ uri }}
        resizeMode="cover"
        style={[styles.picture, { height: Math.round(PICTURE_WIDTH * shape) }]}
      />
    </Touchable>
  )
}

const connector = connectTo((state, { productTypedId }: { productTypedId?: TypedId<'product'> }) => ({
  product: getEntity(state, 'product', productTypedId),
}))

/** A listing that somebody put into the chat. */
export const ListingBubble = connector(({ product }: ConnectedProps<typeof connector>) => {
  if (!product) return <View style={[cellStyles.sheet, styles.listing]} />
  const { id: productTypedId, name, price, currency: currencyCode } = product
  const open = () =>
    store.dispatch(push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, { productTypedId, etFrom: 'chat room' }))
  return (
    <View style={[cellStyles.sheet, styles.listing]}>
      <Touchable hasText onPress={open}>
        <ListingPicture product={product} size={PICTURE_WIDTH} />
        <View style={styles.caption}>
          <MFText preformatted={name} numberOfLines={1} style={typography.small} />
          {!isProductJob(product) && price !== null && (
            <MFText
              preformatted={formatPriceWithLocalizationAware({ price, currencyCode })}
              style={styles.price}
            />
          )}
        </View>
      </Touchable>
      <ProductToolbar productTypedId={productTypedId} via="chat" shareEventVia="chat" />
    </View>
  )
})

const styles = StyleSheet.create({
  bubble: {
    flexShrink: 1,
    maxWidth: '100%',
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.chip,
    // Stacked accents would reach over the app's own cards.
    overflow: 'hidden',
    cursor: 'auto',
  },
  mine: { backgroundColor: '#FFDEDC' },
  arrowLeft: { borderTopLeftRadius: ARROW_CORNER },
  arrowRight: { borderTopRightRadius: ARROW_CORNER },
  text: { ...typography.body, lineHeight: 22, color: color.heading },
  picture: {
    width: PICTURE_WIDTH,
    borderRadius: radius.chip,
    overflow: 'hidden',
    backgroundColor: IMAGE_PLACEHOLDER_COLOR_A,
  },
  listing: { width: PICTURE_WIDTH, minHeight: PICTURE_WIDTH + 56, overflow: 'hidden' },
  caption: { paddingHorizontal: space.m, paddingVertical: space.s },
  price: { ...typography.small, fontWeight: 'bold', color: color.heading },
})
