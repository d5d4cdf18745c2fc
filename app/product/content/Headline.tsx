import { StyleSheet, View } from 'react-native'
import { Pulse } from '../../../device/screen/pulse'
import { UsernameNeededTouchableOpacity } from '../../account/gates/gatedControls'
import { headlineLayout } from '../../deal/listing/headlineLayout'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { MFText } from '../../i18n/MFText'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import iconOffers from '../../img/generated/ic_item_offers.png'
import iconArrow from '../../img/generated/icon_chevron_right.png'
import { ScreenHeading } from '../../ui/pages/ScreenHeading'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { CopyableText } from './CopyableText'
import type { DetailProps } from './detailProps'

const BLINK_MS = 500

/** For somebody who may make an offer, the price looks like the field in which to type one. */
function Price({ product, canRenderOfferRow, ...detail }: DetailProps) {
  const amount = { price: product.price, withComma: true }
  const price = formatPriceWithLocalizationAware({ ...amount, currencyCode: product.currency })
  if (!canRenderOfferRow) {
    const onPress = detail.canEditProduct ? detail.gotoEditProductPage : undefined
    return (
      <View style={styles.priceColumn}>
        <CopyableText preformatted={price} numberOfLines={1} style={typography.display} onPress={onPress} />
        {detail.isMyProduct && detail.isProductSold && <MFText mfKey="verb.sold" style={styles.sold} />}
      </View>
    )
  }
  return (
    <UsernameNeededTouchableOpacity
      via="productdetails:price"
      context={{ seller: detail.productOwner }}
      mfKeyLabel="interface.offer_other_price"
      mfArgsLabel={{ PRICE: price }}
      style={styles.offerField}
      onPress={() => detail.onPricePress()}
    >
      <MFText preformatted={getCurrencySymbolByCurrencyCode(product.currency)} style={styles.currency} />
      <MFText
        preformatted={formatPriceWithLocalizationAware(amount)}
        numberOfLines={1}
        style={typography.display}
      />
      <Pulse to={0} ms={BLINK_MS} isStill={!detail.isScreenActive} style={styles.cursor} />
    </UsernameNeededTouchableOpacity>
  )
}

/** The listing's name and price. */
export function Headline(detail: DetailProps) {
  const hasPrice = !detail.productIsJob && !detail.isProductDisabled && !detail.isProductShutdown
  return (
    <View style={headlineLayout.headline}>
      <CopyableText
        as={ScreenHeading}
        preformatted={detail.product.name}
        containerStyle={headlineLayout.name}
        style={typography.title}
        onPress={detail.canEditProduct ? detail.gotoEditProductPage : undefined}
      />
      {hasPrice && <Price {...detail} />}
    </View>
  )
}

/** Tells that others are after the listing too. */
export function OfferBanner({ product, productOwner, onPressOffer }: DetailProps) {
  const { offer_count: OFFER_COUNT, topic_count: TOPIC_COUNT } = product
  return (
    <UsernameNeededTouchableOpacity
      hasText
      via="productdetails:offer-banner"
      context={{ seller: productOwner }}
      style={styles.banner}
      onPress={() => onPressOffer()}
    >
      <Icon source={iconOffers} />
      <View style={styles.bannerTexts}>
        <MFText
          mfKey={`page.product_details.label.offer_count.title.${OFFER_COUNT ? 'offer_and_chats' : 'chats'}`}
          mfArgs={{ OFFER_COUNT, TOPIC_COUNT, DISPLAY_FIRST_NAME: productOwner?.display_first_name }}
          style={styles.bannerTitle}
        />
        <MFText mfKey="page.product_details.label.offer_count.description" style={styles.bannerText} />
      </View>
      <Icon source={iconArrow} tintColor={color.brandText} />
    </UsernameNeededTouchableOpacity>
  )
}

const styles = StyleSheet.create({
  priceColumn: { alignItems: 'flex-end' },
  sold: { ...typography.small, fontWeight: 'bold', color: color.brandText },
  offerField: {
    minHeight: TOUCH_TARGET,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    paddingHorizontal: space.m,
    borderRadius: radius.card,
    backgroundColor: color.ground,
  },
  currency: { ...typography.display, color: color.brandText },
  cursor: { width: 2, height: 26, marginLeft: 2, backgroundColor: color.brand },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    backgroundColor: color.brandSoft,
    outlineOffset: -2,
  },
  bannerTexts: { flex: 1 },
  bannerTitle: { ...typography.small, fontWeight: 'bold', color: color.brandText },
  bannerText: { ...typography.caption, color: color.text },
})
