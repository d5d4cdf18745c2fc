import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { getCountryList } from '../../i18n/countries'
import { MFText } from '../../i18n/MFText'
import appIcon from '../../img/generated/app_icon.png'
import bicycles from '../../img/generated/ic-categorytab-photo-bicycles.png'
import garden from '../../img/generated/ic-categorytab-photo-garden.png'
import toys from '../../img/generated/ic-categorytab-photo-toys.png'
import chatIcon from '../../img/generated/ic-paper-chat.png'
import closeIcon from '../../img/generated/icon_close.png'
import noResults from '../../img/generated/img_state_no_results.png'
import { Button } from '../buttons/Button'
import { Chip } from '../buttons/Chip'
import { IconButton } from '../buttons/IconButton'
import { PrimaryButton } from '../buttons/PrimaryButton'
import { ProgressButton } from '../buttons/ProgressButton'
import { CategoryPicker } from '../forms/CategoryPicker'
import { FormField } from '../forms/FormField'
import { LabeledValueRow } from '../forms/LabeledValueRow'
import { SearchBar } from '../forms/SearchBar'
import { SelectionIcon } from '../forms/SelectionIcon'
import { SwitchRow } from '../forms/SwitchRow'
import { TextInputRow } from '../forms/TextInputRow'
import { CustomImage } from '../pictures/CustomImage'
import { createDefaultProfilePicImageSource } from '../pictures/imageSources'
import { TLNRepeatableImage } from '../pictures/TLNRepeatableImage'
import { Separator } from '../Separator'
import { PageIndicator } from '../scrolling/PageIndicator'
import { ScrollViewPager } from '../scrolling/ScrollViewPager'
import { SectionIndexList } from '../scrolling/SectionIndexList'
import { EmptyState } from '../states/EmptyState'
import { FailedState } from '../states/FailedState'
import { LoadingIndicator } from '../states/LoadingIndicator'
import { LoadingOverlay } from '../states/LoadingOverlay'
import { SkeletonRows } from '../states/Skeleton'
import { Touchable } from '../Touchable'
import { color, radius, space, typography } from '../theme'

export function Foundations() {
  return (
    <>
      {Object.entries(typography).map(([name, style]) => (
        <MFText key={name} preformatted={`${name} ${style.fontSize}`} style={style} />
      ))}
      <View style={styles.wrap}>
        {Object.entries(color).map(([name, backgroundColor]) => (
          <View key={name} role="img" aria-label={name} style={[styles.swatch, { backgroundColor }]} />
        ))}
      </View>
    </>
  )
}

export function Buttons() {
  const [isBusy, setBusy] = useState(false)
  const toggle = () => setBusy(!isBusy)
  return (
    <>
      <PrimaryButton
        mfKey="tab.sell"
        mfSubtitleKey="page.feed.landing.free"
        noGlow={false}
        style={styles.tall}
      />
      <Button
        mfKey="page.username.button.start_chart"
        iconSource={chatIcon}
        iconPosition="left"
        iconWidth={20}
        iconPadding={8}
      />
      <View style={styles.row}>
        <Button kind="secondary" mfKey="verb.cancel" style={styles.fill} onPress={toggle} />
        <Button mfKey="verb.done" isLoading={isBusy} style={styles.fill} onPress={toggle} />
      </View>
      <View style={styles.row}>
        <Button disabled mfKey="verb.done" style={styles.fill} />
        <Button isLoading mfKey="verb.done" style={styles.fill} />
      </View>
      <View style={styles.row}>
        <Button kind="text" mfKey="verb.retry" />
        <IconButton source={closeIcon} mfKeyLabel="verb.close" />
        <IconButton disabled source={closeIcon} mfKeyLabel="verb.close" />
      </View>
      <View style={styles.row}>
        <ProgressButton mfKey="verb.done" />
        <ProgressButton disabled mfKey="verb.done" />
        <ProgressButton isProgressing mfKey="verb.done" />
      </View>
    </>
  )
}

export function FormRows() {
  const [name, setName] = useState('')
  const [description, setDescription] = useState(
    'Ridden for two summers. New tyres, and the bell still rings.',
  )
  const [price, setPrice] = useState('')
  const [engineSize, setEngineSize] = useState('1.6')
  const [isOn, setOn] = useState(true)
  const placeholderLook = { alwaysUseIOSStyle: false, showPlaceholderAsLeftLabel: false }
  return (
    <View style={styles.form}>
      <TextInputRow
        {...placeholderLook}
        textInputType="singleline"
        mfKeyLabel="page.sell_item.label.name_of_item"
        optional={false}
        value={name}
        onChangeText={setName}
        canRenderAlert
        shouldRenderAlert={!name}
      />
      <Separator iosOnly />
      <TextInputRow
        {...placeholderLook}
        textInputType="multiline"
        mfKeyLabel="page.sell_item.label.write_a_short_description"
        defaultValue={description}
        value={description}
        onChangeText={setDescription}
      />
      <Separator iosOnly />
      <TextInputRow
        {...placeholderLook}
        textInputType="price"
        mfKeyLabel="page.sell_item.label.price_currency"
        mfArgsLabel={{ CURRENCY: 'GBP' }}
        showLeftLabel
        preformattedLeftLabel="£"
        value={price}
        onChangePrice={({ priceText }) => setPrice(priceText)}
      />
      <Separator iosOnly />
      <TextInputRow
        textInputType="number"
        mfKeyLabel="page.sell_item.car.engine_size"
        mfKeyUnit="page.sell_item.car.engine_size.unit"
        numberInputOptions={{ withSections: true, decimal: 1 }}
        maxLength={10}
        value={engineSize}
        onChangeText={setEngineSize}
      />
      <Separator />
      <LabeledValueRow
        mfKeyLabel="view.productlist.floating_button.category"
        mfKeyValue="category.bicycles"
      />
      <Separator />
      <LabeledValueRow
        mfKeyLabel="view.productlist.floating_button.location"
        canRenderAlert
        shouldRenderAlert
      />
      <Separator />
      <SwitchRow
        mfKey="page.sell_item.label.update_item_location"
        checked={isOn}
        onCheck={setOn}
        style={styles.switchRow}
      />
    </View>
  )
}

export function Choices() {
  const [category, setCategory] = useState<TypedId<'category'>>()
  const [isChosen, setChosen] = useState(true)
  const toggle = () => setChosen(!isChosen)
  return (
    <>
      <View style={styles.row}>
        <Chip mfKey="category.garden" selected={isChosen} onPress={toggle} />
        <Chip mfKey="category.toys" selected={!isChosen} onPress={toggle} />
        {[isChosen, !isChosen].map((selected, place) => (
          <Touchable
            key={place ? 'toys' : 'garden'}
            mfKeyLabel={place ? 'category.toys' : 'category.garden'}
            role="radio"
            aria-checked={selected}
            hitSlop={6}
            onPress={toggle}
          >
            <SelectionIcon selected={selected} />
          </Touchable>
        ))}
      </View>
      <CategoryPicker selectedCategoryTypedId={category} onCategoryPress={setCategory} />
    </>
  )
}

export function FormFields() {
  return (
    <>
      <FormField
        kind="name"
        mfKeyLabel="page.create_profile.label.name"
        mfKeyPlaceholder="page.email_login.label.full_name"
      />
      <FormField isInvalid kind="email" mfKeyLabel="page.forgot_password.label.email" defaultValue="ada@" />
    </>
  )
}

export function SearchBars() {
  return (
    <>
      <SearchBar mfKeyPlaceholder="verb.search" mfKeyTextInputPlaceholder="verb.search" />
      <SearchBar mfKeyPlaceholder="verb.search" defaultValue="Armchair" />
    </>
  )
}

export function Pictures() {
  return (
    <View style={styles.wrap}>
      <CustomImage source={appIcon} style={styles.picture} />
      <CustomImage source={createDefaultProfilePicImageSource()} style={[styles.picture, styles.round]} />
      <CustomImage source={{ uri: 'https://example.invalid/photo.jpg' }} style={styles.picture} />
      <TLNRepeatableImage source={{ uri: 'product_promotion_confetti' }} style={styles.pattern} />
      <TLNRepeatableImage source={{ uri: 'chat_bg' }} style={styles.pattern} />
    </View>
  )
}

const PAGES = [bicycles, garden, toys]

export function Pager() {
  const [currentPage, setCurrentPage] = useState(1)
  return (
    <>
      <ScrollViewPager
        style={styles.pager}
        numberOfPages={PAGES.length}
        initialPage={1}
        onPageSelected={setCurrentPage}
        renderPage={({ page }) => <CustomImage source={PAGES[page]} style={styles.page} />}
      />
      <PageIndicator pageCount={PAGES.length} currentPage={currentPage} activeColor={color.brand} />
    </>
  )
}

export function IndexedList() {
  const names = getCountryList().flatMap(({ name }) => name ?? [])
  const letters = [...new Set(names.map((name) => name.charAt(0)))]
  return (
    <View style={styles.list}>
      <SectionIndexList
        sections={letters.map((title) => ({ title, data: names.filter((name) => name.startsWith(title)) }))}
        rowHeight={50}
        keyExtractor={(name) => name}
        renderItem={(name) => <MFText preformatted={name} numberOfLines={1} style={styles.listRow} />}
      />
    </View>
  )
}

export function Loading() {
  return (
    <>
      <SkeletonRows count={2} />
      <View style={styles.row}>
        <LoadingIndicator style={styles.fill} />
        <View style={styles.pattern}>
          <LoadingOverlay />
        </View>
      </View>
    </>
  )
}

export function EmptyAndFailed() {
  const [hasFailed, setFailed] = useState(true)
  return (
    <>
      <EmptyState picture={noResults} mfKeyText="page.item_feed.label.no_recently_viewed_items">
        <Button mfKey="verb.search" onPress={() => setFailed(true)} />
      </EmptyState>
      {hasFailed ? <FailedState onRetry={() => setFailed(false)} /> : <SkeletonRows count={3} />}
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  fill: { flex: 1 },
  tall: { height: 72 },
  swatch: {
    width: 28,
    height: 28,
    borderRadius: radius.control,
    borderWidth: 1,
    borderColor: color.hairline,
  },
  form: { marginRight: -space.l },
  switchRow: { paddingRight: space.l, paddingTop: space.s },
  picture: { width: 96, height: 96, borderRadius: radius.card },
  round: { borderRadius: 48 },
  pattern: { width: 172, height: 96 },
  pager: { height: 240, borderRadius: radius.card, overflow: 'hidden' },
  page: { width: '100%', height: '100%' },
  list: { height: 400, margin: -space.l },
  listRow: { ...typography.body, lineHeight: 50, paddingHorizontal: space.l },
})
