import { Component, createRef } from 'react'
import { ScrollView, StyleSheet, type TextInput, View } from 'react-native'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { decimalsOfCurrency, getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { MFText } from '../../i18n/MFText'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { PriceTextInput } from '../../ui/forms/PriceTextInput'
import type { TypedPrice } from '../../ui/forms/typedNumbers'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { ProfileImage } from '../../ui/pictures/ProfileImage'
import { color, radius, space, typography } from '../../ui/theme'
import { coverOf } from '../media/listingMedia'
import { SoldToFrame } from './SoldToFrame'
import { reportSale, typedSoldPrice } from './soldTo'

type OwnProps = ScreenProps<'InputSoldAmountPage'>

const connector = connectTo((state, { selectedTopicTypedId }: OwnProps) => {
  const topic = getEntity(state, 'topic', selectedTopicTypedId)
  const product = getEntity(state, 'product', topic?.product.id)
  return {
    product,
    listedPrice: product?.price ?? 0,
    buyer: getEntity(state, 'tolvane_user', topic?.product_buyer.id),
  }
})

class InputSoldAmount extends Component<OwnProps & ConnectedProps<typeof connector>, TypedPrice> {
  override state = { priceText: '', price: this.props.listedPrice }
  private readonly field = createRef<TextInput>()

  override componentDidMount() {
    void runAfterInteractions(() => this.field.current?.focus())
  }

  private onChangePrice = (typed: TypedPrice) => this.setState(typedSoldPrice(typed, this.props.listedPrice))

  private onContinue = () =>
    reportSale(this.props, {
      selectedTopicTypedId: this.props.selectedTopicTypedId,
      soldPrice: this.state.price,
    })

  override render() {
    const { product, listedPrice, buyer } = this.props
    const { priceText } = this.state
    const placeholder = formatPriceWithLocalizationAware({ price: listedPrice })
    const question = translate('page.input_sold_amount.label.what_price_did_someone_buy_it_for', {
      NAME: buyer?.display_first_name,
    })
    return (
      <SoldToFrame button={{ mfKey: 'verb.continue', onPress: this.onContinue }}>
        <ScrollView contentContainerStyle={styles.middle} keyboardShouldPersistTaps="handled">
          <View>
            <CustomImage source={coverOf(product)} tapToLoad={false} style={styles.cover} />
            <ProfileImage source={{ uri: buyer?.profilePic?.url }} style={styles.buyer} />
          </View>
          <MFText preformatted={question} style={styles.question} />
          <View style={styles.priceRow}>
            <MFText
              {...FITTING}
              preformatted={getCurrencySymbolByCurrencyCode(product?.currency ?? '')}
              style={styles.amount}
            />
            <View>
              {/* An unseen copy of the text gives the field its width. */}
              <MFText
                {...FITTING}
                aria-hidden
                preformatted={priceText || placeholder}
                style={[styles.amount, styles.ruler]}
              />
              <PriceTextInput
                {...FITTING}
                ref={this.field}
                aria-label={question}
                value={priceText}
                decimals={decimalsOfCurrency(product?.currency)}
                placeholder={placeholder}
                placeholderTextColor={color.iconMuted}
                style={[styles.amount, styles.field]}
                onChangePrice={this.onChangePrice}
                onSubmitEditing={this.onContinue}
              />
            </View>
          </View>
        </ScrollView>
      </SoldToFrame>
    )
  }
}

export const InputSoldAmountPage = connector(InputSoldAmount)

/** The amount is large as it is, and the keyboard leaves it little room. */
const FITTING = { maxFontSizeMultiplier: 1.2 }

const styles = StyleSheet.create({
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.l, padding: space.xl },
  cover: { width: 96, height: 96, borderRadius: radius.card, backgroundColor: color.placeholder },
  buyer: {
    position: 'absolute',
    right: -space.l,
    bottom: -space.m,
    width: 48,
    height: 48,
    borderRadius: 24,
    borderWidth: 3,
    borderColor: color.surface,
  },
  question: { ...typography.body, textAlign: 'center', marginTop: space.m },
  priceRow: {
    flexDirection: 'row',
    gap: space.xs,
    paddingLeft: space.m,
    borderBottomWidth: 2,
    borderColor: color.brand,
  },
  amount: { fontSize: 36, lineHeight: 48, fontWeight: 'bold', color: color.brand },
  ruler: { opacity: 0, paddingRight: space.m },
  field: {
    position: 'absolute',
    inset: 0,
    width: '100%',
    padding: 0,
    outlineWidth: 0,
    outlineStyle: 'solid',
  },
})
