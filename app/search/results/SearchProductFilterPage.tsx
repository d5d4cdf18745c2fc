import { Component, type ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { deviceInfo } from '../../../device/phone/platform'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { MFText } from '../../i18n/MFText'
import { composeKey, type MessageKey, translate } from '../../i18n/translate'
import iconFilterOff from '../../img/generated/ic_filter_off.png'
import iconFilterOn from '../../img/generated/ic_filter_on.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getCategories } from '../../store/entities/entitySelectors'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { BottomButton } from '../../ui/buttons/BottomButton'
import { Chip } from '../../ui/buttons/Chip'
import { IconButton } from '../../ui/buttons/IconButton'
import { ValidationMark } from '../../ui/forms/formRows'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { color, space, typography } from '../../ui/theme'
import { readPriceRange } from '../priceFilter'
import { PricePill } from './PricePill'

type Category = RecordOf<'category'>

export interface Filters {
  minPrice: number | null
  maxPrice: number | null
  /** In the order in which they were chosen. */
  selectedCategoryKeys: readonly string[]
}

export type FilterType = 'price' | 'category'

declare module '../../navigation/routes' {
  interface RouteParams {
    SearchProductFilterPage: {
      /** The one section to show, instead of both. */
      filterType?: FilterType
      currencyCode?: string
      /** The categories that are ticked at first: those of the current search, unless given. */
      selectedCategories?: readonly Category[]
      onApply(filters: Filters): void
    }
  }
}

const connector = connectTo(
  (state) => ({ categories: getCategories(state), productInfo: state.search.productInfo }),
  { alertAction, trackEventAction },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'SearchProductFilterPage'>

interface State extends Pick<Filters, 'selectedCategoryKeys'> {
  min_price: string
  max_price: string
}

const NO_PRICES = { min_price: '', max_price: '' }
const NO_CATEGORIES = { selectedCategoryKeys: [] }

interface HeaderProps {
  mfKey: MessageKey
  enabled: boolean
  onClear(): void
  children?: ReactNode
}

function SectionHeader({ mfKey, enabled, onClear, children }: HeaderProps) {
  return (
    <View style={styles.header}>
      <IconButton
        source={enabled ? iconFilterOn : iconFilterOff}
        mfKeyLabel="page.search_item.label.clear_filter"
        mfArgsLabel={{ NAME: translate(mfKey) }}
        onPress={onClear}
      />
      <MFText role="heading" mfKey={mfKey} style={styles.heading} />
      {children}
    </View>
  )
}

function initialStateOf({ selectedCategories, productInfo }: Props): State {
  const { categories = [], startPrice, endPrice } = productInfo
  return {
    selectedCategoryKeys: (selectedCategories ?? categories).map(({ key }) => key),
    min_price: String(startPrice ?? ''),
    max_price: String(endPrice ?? ''),
  }
}

class FilterPage extends Component<Props, State> {
  override state = initialStateOf(this.props)

  private get range() {
    return readPriceRange(this.state.min_price, this.state.max_price)
  }

  private onToggle({ key, name }: Category) {
    const keys = this.state.selectedCategoryKeys
    if (keys.includes(key))
      return this.setState({ selectedCategoryKeys: keys.filter((other) => other !== key) })
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_PRESS_A_CATEGORY_IN_CATEGORY_TAB, {
      category: name,
    })
    this.setState({ selectedCategoryKeys: [...keys, key] })
  }

  private onClearAll = () => this.setState({ ...NO_PRICES, ...NO_CATEGORIES })

  private onCancel = () => this.props.navigationAction.pop()

  private onDone = () => {
    const { trackEventAction, alertAction, navigationAction, onApply } = this.props
    const { min_price, max_price, selectedCategoryKeys } = this.state
    if (min_price) trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_ENTERED_MIN_PRICE_RANGE)
    if (max_price) trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_ENTERED_MAX_PRICE_RANGE)
    const { range } = this
    if (!range) return alertAction.ok({ mfKeyTitle: 'page.search_item_filter.alert.title.form_error' })
    navigationAction.pop()
    onApply({ ...range, selectedCategoryKeys })
  }

  private renderPrices() {
    const { min_price, max_price } = this.state
    const symbol = getCurrencySymbolByCurrencyCode(this.props.currencyCode ?? '')
    return (
      <View>
        <SectionHeader
          mfKey="page.search_item_filter.label.price_range"
          enabled={Boolean(min_price || max_price)}
          onClear={() => this.setState(NO_PRICES)}
        >
          <ValidationMark canRenderAlert shouldRenderAlert={!this.range} />
        </SectionHeader>
        <View style={styles.prices}>
          <PricePill
            mfKey="page.search_item_filter.label.min"
            symbol={symbol}
            value={min_price}
            onChangeText={(text) => this.setState({ min_price: text })}
            onSubmitEditing={this.onDone}
          />
          <MFText preformatted="-" style={[styles.dash, Boolean(min_price && max_price) && styles.dashOn]} />
          <PricePill
            mfKey="page.search_item_filter.label.max"
            symbol={symbol}
            value={max_price}
            onChangeText={(text) => this.setState({ max_price: text })}
            onSubmitEditing={this.onDone}
          />
        </View>
      </View>
    )
  }

  private renderCategories() {
    const { selectedCategoryKeys } = this.state
    return (
      <View>
        <SectionHeader
          mfKey="page.search_item_filter.label.category"
          enabled={selectedCategoryKeys.length > 0}
          onClear={() => this.setState(NO_CATEGORIES)}
        />
        <View style={styles.chips}>
          {this.props.categories.map((category) => (
            <Chip
              key={category.id}
              role="checkbox"
              mfKey={composeKey(`category.${category.key}`)}
              fallback={category.name}
              selected={selectedCategoryKeys.includes(category.key)}
              onPress={() => this.onToggle(category)}
            />
          ))}
        </View>
      </View>
    )
  }

  override render() {
    const { filterType } = this.props
    return (
      <Page
        mfKeyTitle="page.search_item_filter.title"
        left={deviceInfo.isIOS ? <NavBarTextButton mfKey="verb.cancel" onPress={this.onCancel} /> : undefined}
        right={<NavBarTextButton mfKey="page.search_item_filter.label.clear_all" onPress={this.onClearAll} />}
      >
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          {filterType !== 'category' && this.renderPrices()}
          {!filterType && <View style={styles.separator} />}
          {filterType !== 'price' && this.renderCategories()}
        </ScrollView>
        <BottomButton mfKey="verb.done" onPress={this.onDone} />
      </Page>
    )
  }
}

/** Chooses prices and categories and hands them to the screen that opened it. Nothing is applied until Done. */
export const SearchProductFilterPage = connector(FilterPage)

const styles = StyleSheet.create({
  content: { paddingVertical: space.s, gap: space.s },
  header: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: space.xs },
  heading: { ...typography.body, fontWeight: 'bold' },
  prices: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingBottom: space.m,
  },
  dash: { ...typography.body, color: color.iconMuted },
  dashOn: { color: color.brand },
  separator: { height: 1, marginHorizontal: space.s, backgroundColor: color.hairline },
  chips: { flexDirection: 'row', flexWrap: 'wrap', paddingLeft: space.l, paddingRight: space.s },
})
