import { StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { InAppBrowser } from '../../../device/outside/inAppBrowser'
import { appConfig } from '../../config/appConfig'
import { MFText } from '../../i18n/MFText'
import { composeKey, type MessageKey } from '../../i18n/translate'
import iconProtection from '../../img/generated/ic_item_protection.png'
import pictureCards from '../../img/generated/img_accepted_cards.png'
import iconSearch from '../../img/generated/search_icon_light_gray.png'
import { store } from '../../store/currentStore'
import { Button } from '../../ui/buttons/Button'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, typography } from '../../ui/theme'
import { detailAction } from '../detailAction'
import { CopyableText } from './CopyableText'
import type { DetailProps } from './detailProps'

// The blocks below a listing's facts.

export const BuyerProtection = () => (
  <View style={[styles.block, styles.protection]}>
    <Icon source={iconProtection} />
    <View style={styles.protectionTexts}>
      <MFText
        role="heading"
        mfKey="page.product_details.label.buyer_protection.title"
        style={styles.protectionTitle}
      />
      <MFText
        parseLink
        mfKey="page.product_details.label.buyer_protection.description"
        mfArgs={{ paypalSafetyUrl: appConfig.paypalSafetyUrl }}
        style={typography.small}
        linkStyle={styles.link}
        onPressLink={(url) => InAppBrowser.show({ url })}
      />
      <Icon source={pictureCards} style={styles.cards} />
    </View>
  </View>
)

export function OwnerButtons(detail: DetailProps) {
  const choices: [isOpen: boolean, mfKey: MessageKey, onPress: () => void][] = [
    [detail.canEditProduct, 'page.sell_item.title.edit_item', detail.gotoEditProductPage],
    [detail.canEditProduct, 'page.product_details.label.remove_item', detail.onPressRemoveItem],
    [
      detail.canAddDuplicateItemForSale,
      'page.product_details.label.add_duplicate_item_for_sale',
      detail.onAddDuplicateItemForSaleButtonPress,
    ],
    [
      detail.canAddItemBackForSale,
      'page.product_details.label.add_item_back_for_sale',
      detail.onAddItemBackForSaleButtonPress,
    ],
  ]
  const buttons = choices
    .filter(([isOpen]) => isOpen)
    .map(([, mfKey, onPress]) => (
      <Button key={mfKey} kind="secondary" mfKey={mfKey} style={styles.ownerButton} onPress={onPress} />
    ))
  return buttons.length > 0 && <View style={[styles.block, styles.flowing]}>{buttons}</View>
}

/** The title above the related listings, and the searches that find more of them. */
export function MoreLikeThis({
  category,
  keywords,
}: {
  category: RecordOf<'category'> | null
  keywords: readonly string[]
}) {
  const looks = {
    icon: <Icon source={iconSearch} />,
    numberOfLines: 1,
    containerStyle: styles.tag,
    style: typography.small,
  }
  return (
    <View style={styles.more}>
      <MFText
        role="heading"
        mfKey="view.productlist.related.section0.header.title"
        style={typography.title}
      />
      <View style={styles.flowing}>
        {category && (
          <CopyableText
            {...looks}
            mfKey={composeKey(`category.${category.key}`)}
            fallback={category.name}
            onPress={() => store.dispatch(detailAction.onPressCategory(category))}
          />
        )}
        {keywords.map((keyword) => (
          <CopyableText
            {...looks}
            key={keyword}
            preformatted={keyword}
            onPress={() => store.dispatch(detailAction.onPressKeyword(keyword))}
          />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { marginTop: space.s, padding: space.l, backgroundColor: color.surface },
  flowing: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  protection: { flexDirection: 'row', alignItems: 'flex-start', gap: space.m },
  protectionTexts: { flex: 1, gap: space.xs },
  protectionTitle: { ...typography.body, fontWeight: 'bold', color: color.heading },
  link: { color: color.brandText, textDecorationLine: 'underline' },
  cards: { marginTop: space.s },
  ownerButton: { flexGrow: 1, maxWidth: '100%', paddingHorizontal: space.l },
  more: { gap: space.m, padding: space.l, paddingTop: space.xl },
  tag: {
    maxWidth: '100%',
    height: 34,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: space.m,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.chip,
    backgroundColor: color.surface,
  },
})
