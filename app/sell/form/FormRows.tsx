import { Component, type ComponentProps, Fragment, type ReactNode, type Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import type { SpecialCategory } from '../../../contract/listings/listingRecords'
import { specialCategoryOf } from '../../../contract/listings/listingVocabularies'
import type { TypedId } from '../../../contract/values'
import { Keyboard } from '../../../device/screen/keyboard'
import { isCategoryJob, isCategoryProperty } from '../../data/records/productStatus'
import { decimalsOfCurrency } from '../../i18n/currencies'
import { MFText } from '../../i18n/MFText'
import { type MessageRef, translate } from '../../i18n/translate'
import chevronDown from '../../img/generated/icon_chevron_down.png'
import chevron from '../../img/generated/icon_chevron_right.png'
import type { Navigator } from '../../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { CategoryPicker } from '../../ui/forms/CategoryPicker'
import { formStyles, ValidationMark } from '../../ui/forms/formRows'
import { LabeledValueRow } from '../../ui/forms/LabeledValueRow'
import { SelectionIcon } from '../../ui/forms/SelectionIcon'
import { SwitchRow } from '../../ui/forms/SwitchRow'
import { TextInputRow } from '../../ui/forms/TextInputRow'
import type { TypedPrice } from '../../ui/forms/typedNumbers'
import { Icon } from '../../ui/pictures/Icon'
import { Separator } from '../../ui/Separator'
import { Touchable } from '../../ui/Touchable'
import { space, textAtLeast } from '../../ui/theme'
import { sellItemAction } from '../item/sellItemAction'
import { wordKey } from '../item/specificDataView'
import { validateSellItemState } from '../item/validation'
import type { FocusControlGroup } from './FocusControlGroup'
import {
  CATEGORY_FIELDS,
  type ChoiceField,
  DESCRIPTION,
  type Field,
  NAME,
  PRICE,
  RENTAL_PERIOD,
  SALARY_FROM,
  SALARY_TO,
  SALARY_UNIT,
  SELL_TYPE,
  type TextField,
} from './fields'

const ROW_HEIGHT = 56

type RowProps = Partial<ComponentProps<typeof TextInputRow>>

export type Scrolling = Pick<RowProps, 'scrollViewRef' | 'scrollViewHeight' | 'scrollViewContentHeight'>

const connector = connectTo(({ sellItem }) => ({ item: sellItem }), { sellItemAction })

interface Props extends ConnectedProps<typeof connector>, Scrolling {
  navigationAction: Navigator
  focusGroup: FocusControlGroup<Field>
  /** Below it follow the category's own fields. */
  categoryRef: Ref<View>
}

/** The label is the placeholder; on Android it floats above a line. */
const FLOATING: RowProps = { showPlaceholderAsLeftLabel: false, alwaysUseIOSStyle: false }

const textOfWord = ({ prefix }: ChoiceField, word: string): MessageRef =>
  prefix ? { mfKey: wordKey(prefix, word) } : { preformatted: word }

function LinkRow({ value, onPress, ...label }: MessageRef & { value?: string; onPress(): void }) {
  return (
    <Touchable hasText style={styles.row} onPress={onPress}>
      <MFText {...label} style={[formStyles.label, styles.wide]} />
      <MFText preformatted={value} style={formStyles.value} />
      <Icon source={chevron} />
    </Touchable>
  )
}

class Rows extends Component<Props> {
  private get isEditProduct() {
    return this.props.item.editingProductTypeId !== null
  }

  private setValue({ field }: Field, value: string) {
    this.props.sellItemAction.updateSimpleInput({ [field]: value })
  }

  private onChangePrice(row: TextField, { price, priceText }: TypedPrice) {
    if (row === PRICE)
      return this.props.sellItemAction.updateSimpleInput({
        itemPriceString: priceText,
        itemPriceNumber: price,
      })
    // "1,200" would later be read as 1.
    this.setValue(row, priceText.includes(',') && !Number.isNaN(price) ? `${price}` : priceText)
  }

  private onCurrencyPress = () =>
    this.props.navigationAction.push(PAGE_NAMES.SELECT_CURRENCY_PAGE, {
      selectedCurrency: this.props.item.itemCurrencyCode,
      onSelectCurrency: this.props.sellItemAction.updateCurrency,
    })

  private onChoicePress(row: ChoiceField) {
    this.props.navigationAction.push(PAGE_NAMES.PICKER_VIEW_PAGE, {
      mfKeyTitle: row.label,
      items: row.words.map((key) => ({ key })),
      selectedKey: this.props.item[row.field],
      getMFPropsForItem: ({ item }) => textOfWord(row, item.key),
      onItemPress: ({ item }) => this.setValue(row, item.key),
    })
  }

  private onCategoryPress = (itemCategoryTypedId: TypedId<'category'>) => {
    Keyboard.dismiss()
    this.props.sellItemAction.updateSimpleInput({ itemCategoryTypedId })
  }

  private onLocationPress = () =>
    this.props.navigationAction.push(PAGE_NAMES.GOOGLE_PLACES_SUGGESTIONS_PAGE, {
      mfKeyTitle: 'page.sell_item.label.change_location',
      onSelect: this.props.sellItemAction.onSelectGooglePlace,
    })

  private marks({ validity, optional }: Pick<Field, 'validity' | 'optional'>) {
    const { item } = this.props
    const shouldRenderAlert = validity && !validateSellItemState({ sellItem: item })[validity]
    return { optional, shouldRenderAlert, canRenderAlert: item.shouldShowValidationError }
  }

  private renderText(row: TextField, look: RowProps = { style: styles.fixed }) {
    const { item, focusGroup, scrollViewRef, scrollViewHeight, scrollViewContentHeight } = this.props
    const value = item[row.field] ?? ''
    const isMultiline = row.input === 'multiline'
    return (
      <TextInputRow
        // A change of currency may change the price too, which the input shows only when it begins anew.
        key={row.input === 'price' ? `${row.field} ${item.itemCurrencyCode}` : undefined}
        {...this.marks(row)}
        {...{ scrollViewRef, scrollViewHeight, scrollViewContentHeight }}
        textInputType={row.input}
        mfKeyLabel={row.label}
        mfArgsLabel={{ CURRENCY: item.itemCurrencySymbol }}
        mfKeyUnit={value ? row.unit : undefined}
        value={value}
        defaultValue={value}
        maxLength={row.maxLength}
        numberInputOptions={{
          withSections: row.decimals !== undefined,
          decimal: row.input === 'price' ? decimalsOfCurrency(item.itemCurrencyCode) : row.decimals,
        }}
        returnKeyType={isMultiline ? undefined : 'next'}
        onSubmitEditing={isMultiline ? undefined : () => focusGroup.focusNextFocusable()}
        onFocus={() => focusGroup.didFocus(row)}
        onTextInputRef={(input) => focusGroup.register(row, input)}
        onChangeText={(text) =>
          this.setValue(row, row.input === 'number' ? text.replace(/[^\d.]/g, '') : text)
        }
        onChangePrice={(typed) => this.onChangePrice(row, typed)}
        onLabelPress={row.input === 'price' && !this.isEditProduct ? this.onCurrencyPress : undefined}
        {...look}
      />
    )
  }

  /** An amount with its currency's sign before it. */
  private renderAmount(row: TextField, look: RowProps) {
    const sign = { showLeftLabel: true, preformattedLeftLabel: this.props.item.itemCurrencySymbol }
    return this.renderText(row, {
      ...sign,
      showPlaceholderAsLeftLabel: false,
      hidePlaceholderWhenFocused: true,
      ...look,
    })
  }

  private renderChoice(row: ChoiceField) {
    const word = this.props.item[row.field]
    const { mfKey, preformatted } = word ? textOfWord(row, word) : ({} as MessageRef)
    return (
      <LabeledValueRow
        {...this.marks(row)}
        mfKeyLabel={row.label}
        mfKeyValue={mfKey}
        preformattedValue={preformatted}
        style={styles.fixed}
        onPress={() => this.onChoicePress(row)}
      />
    )
  }

  /** When the focus comes to a unit, its picker opens. */
  private renderUnit(row: ChoiceField) {
    const open = () => this.onChoicePress(row)
    const word = this.props.item[row.field]
    return (
      <Touchable
        hasText
        ref={(view) => this.props.focusGroup.register(row, view && { focus: open })}
        style={[styles.row, styles.unit]}
        onPress={open}
      >
        <MFText mfKey={row.unitPrefix && wordKey(row.unitPrefix, word ?? '')} style={formStyles.value} />
        <Icon source={chevronDown} />
      </Touchable>
    )
  }

  private renderFields(rows: readonly Field[]) {
    return rows.map((row) => (
      <Fragment key={row.field}>
        {row.input === 'choice' ? this.renderChoice(row) : this.renderText(row)}
        <Separator />
      </Fragment>
    ))
  }

  private renderCarRows() {
    const { item, sellItemAction } = this.props
    return (
      <>
        <SwitchRow
          mfKey="page.sell_item.car.selling_car"
          checked={item.car_selling_car}
          style={styles.row}
          onCheck={(car_selling_car) => sellItemAction.updateSimpleInput({ car_selling_car })}
        />
        <Separator />
        {item.car_selling_car && this.renderFields(CATEGORY_FIELDS.cars)}
      </>
    )
  }

  private renderJobRows() {
    const { job_salary_from, job_salary_to } = this.props.item
    return (
      <>
        <View style={styles.line}>
          {this.renderAmount(SALARY_FROM, { style: styles.part })}
          {Boolean(job_salary_from || job_salary_to) && this.renderText(SALARY_TO, { style: styles.part })}
          {this.renderUnit(SALARY_UNIT)}
        </View>
        <Separator />
        {this.renderFields(CATEGORY_FIELDS.jobs)}
      </>
    )
  }

  private renderPropertyRows() {
    return (
      <>
        {this.renderFields([SELL_TYPE])}
        <View style={styles.line}>
          {this.renderAmount(PRICE, { style: styles.part })}
          {this.props.item.property_sell_type === 'rental' && this.renderUnit(RENTAL_PERIOD)}
        </View>
        <Separator />
        {this.renderFields(CATEGORY_FIELDS.property)}
      </>
    )
  }

  /** The categories that take more than the rows of `CATEGORY_FIELDS`. */
  private arrangements: Partial<Record<SpecialCategory, () => ReactNode>> = {
    cars: () => this.renderCarRows(),
    jobs: () => this.renderJobRows(),
    property: () => this.renderPropertyRows(),
  }

  private renderCategoryRows() {
    const category = specialCategoryOf(this.props.item.itemCategoryTypedId)
    if (!category) return null
    const rows = this.arrangements[category]?.() ?? this.renderFields(CATEGORY_FIELDS[category])
    // The key keeps what was typed into one category's row out of another's.
    return <View key={category}>{rows}</View>
  }

  private renderUpdateLocation() {
    const isChecked = !this.props.item.editUseOriginalGeo
    return (
      <>
        <Touchable
          hasText
          role="checkbox"
          aria-checked={isChecked}
          style={styles.row}
          onPress={() => this.props.sellItemAction.toggleUpdateLocation()}
        >
          <SelectionIcon selected={isChecked} />
          <MFText mfKey="page.sell_item.label.update_item_location" style={formStyles.label} />
        </Touchable>
        <Separator />
      </>
    )
  }

  override render() {
    const { item, navigationAction } = this.props
    const category = item.itemCategoryTypedId
    const stock =
      item.inventoryState === 'ever_green'
        ? translate('page.sell_item.inventory.ever_green')
        : item.inventoryString
    return (
      <View style={styles.rows}>
        <Separator iosOnly />
        {this.renderText(NAME, FLOATING)}
        <Separator iosOnly />
        {this.renderText(DESCRIPTION, { ...FLOATING, minHeight: 40 })}
        <Separator iosOnly />
        {!isCategoryJob(category) && !isCategoryProperty(category) && (
          <>
            {this.renderAmount(PRICE, FLOATING)}
            <Separator iosOnly />
          </>
        )}
        <View ref={this.props.categoryRef} style={styles.category}>
          <View style={[styles.row, styles.question]}>
            <MFText mfKey="page.sell_item.label.choose_a_category" style={formStyles.value} />
            <ValidationMark {...this.marks({ validity: 'itemCategoryTypedIdIsValid' })} />
          </View>
          <CategoryPicker selectedCategoryTypedId={category} onCategoryPress={this.onCategoryPress} />
        </View>
        <Separator />
        {this.isEditProduct && !item.didChangeLocation && this.renderUpdateLocation()}
        {this.renderCategoryRows()}
        <LinkRow
          mfKey="page.sell_item.label.enable_inventory"
          value={stock}
          onPress={() => navigationAction.push(PAGE_NAMES.SELECT_INVENTORY_PAGE)}
        />
        <Separator />
        <LinkRow
          mfKey="page.sell_item.label.change_location"
          preformatted={item.didChangeLocation ? item.itemAddress : null}
          onPress={this.onLocationPress}
        />
        <Separator />
      </View>
    )
  }
}

/** All that the form asks below its media. */
export const FormRows = connector(Rows)

const styles = StyleSheet.create({
  rows: { paddingLeft: space.l },
  row: {
    minHeight: ROW_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingVertical: space.s,
    paddingRight: space.l,
  },
  fixed: { minHeight: ROW_HEIGHT },
  line: { flexDirection: 'row', flexWrap: 'wrap' },
  part: { ...textAtLeast(120), height: ROW_HEIGHT },
  unit: { gap: space.xs, marginLeft: 'auto' },
  wide: { flex: 1 },
  // The one category that is chosen stands beside the question, all of them below it.
  category: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    paddingVertical: 6,
    paddingRight: space.s,
  },
  question: { minHeight: ROW_HEIGHT - 12, flexGrow: 1, justifyContent: 'space-between' },
})
