import { PureComponent, type ReactNode } from 'react'
import { type ImageSourcePropType, PixelRatio, StyleSheet, View } from 'react-native'
import { GradientView } from '../../device/screen/gradient'
import { MFText } from '../i18n/MFText'
import { type MessageRef, textOf, translate } from '../i18n/translate'
import iconClock from '../img/generated/clock_icon.png'
import iconDropDown from '../img/generated/drop_down_icon.png'
import iconFilter from '../img/generated/ic_product_list_filter.png'
import iconFilterOn from '../img/generated/ic_product_list_filter_on.png'
import iconPlace from '../img/generated/ic-custom-location-off.png'
import iconPlaceOn from '../img/generated/ic-custom-location-on.png'
import iconLikes from '../img/generated/most_like_icon.png'
import iconChats from '../img/generated/recently_chat_icon.png'
import { presentModal, push } from '../navigation/navigationAction'
import { actionSheetAction } from '../store/alerts/actionSheetAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getCategories } from '../store/entities/entitySelectors'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import type { SortOrder } from '../store/vocabulary/sortOrders'
import { Icon } from '../ui/pictures/Icon'
import { Walker } from '../ui/pictures/Walker'
import { Touchable } from '../ui/Touchable'
import { color, ROOMY_WIDTH, shadow, space } from '../ui/theme'
import { cellAction } from './cellAction'
import type { ListType } from './lists/feedSettings'
import { selectCategories } from './lists/productListAction'
import { getFeedTypeSettings, getSortOrderForFeed, isPlaceSet } from './lists/productListState'
import { getSortOptionMFProps } from './sortOptions'

const FLOATING_BUTTON_CONTROL_HEIGHT = 43.5
const PILL_HEIGHT = 23

/** The list's own ground: unseen at rest, it fades the cells out under the pills and keeps taps from them. */
const BACKING = {
  colors: [color.placeholder, color.placeholder, `${color.placeholder}00`],
  locations: [0, 0.82, 1],
} as const

const SORT_ICONS: Partial<Record<SortOrder, PillProps['icon']>> = {
  'recently-added': iconClock,
  nearest: 'walker',
  'recently-liked': iconClock,
  'most-liked': iconLikes,
  'recently-chatted': iconClock,
  'most-chatted': iconChats,
  'recently-viewed': iconClock,
  personalized: iconClock,
}

interface PillProps {
  text: MessageRef
  /** Says in words what the colour or the arrow shows. */
  label: string
  icon?: ImageSourcePropType | 'walker'
  isOn?: boolean
  disabled?: boolean
  isLast?: boolean
  onPress(): void
  children?: ReactNode
}

function Pill({ text, label, icon, isOn, disabled, isLast, onPress, children }: PillProps) {
  return (
    <Touchable
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={{ top: 10, bottom: 10, left: 5, right: 5 }}
      style={[styles.pill, isOn && styles.pillOn, isLast && styles.yielding]}
      onPress={onPress}
    >
      {icon === 'walker' ? <Walker /> : icon && <Icon source={icon} style={styles.icon} />}
      <MFText {...text} numberOfLines={1} style={[styles.text, isOn && styles.textOn]} />
      {children}
    </Touchable>
  )
}

interface OwnProps {
  feedType: ListType
  walkingTimeInMins: number
  hideSort: boolean
}

const connector = connectTo(
  (state, { feedType }: OwnProps) => ({
    settings: getFeedTypeSettings(state, feedType),
    sortOptions: getSortOrderForFeed(state, feedType),
    categories: getCategories(state),
    isCustomLocationSet: isPlaceSet(state),
    currencySymbol: state.app.currencySymbol,
    locationPermissionGranted: state.permission.location === 'PERMISSION_GRANTED',
    isNarrow: state.device.width < ROOMY_WIDTH,
  }),
  { actionSheetAction, cellAction, actions: { push, presentModal, selectCategories } },
)

class ControlBar extends PureComponent<OwnProps & ConnectedProps<typeof connector>> {
  private onPressCategory = () => {
    const { feedType, settings, categories, actions } = this.props
    actions.push(PAGE_NAMES.SEARCH_PRODUCT_FILTER_PAGE, {
      filterType: 'category',
      selectedCategories: categories.filter(({ key }) => settings.categoryKeys.includes(key)),
      onApply: ({ selectedCategoryKeys }: { selectedCategoryKeys: readonly string[] }) =>
        actions.selectCategories({ feedType, categoryKeys: selectedCategoryKeys }),
    })
  }

  private onPressLocation = () => this.props.actions.presentModal(PAGE_NAMES.FEED_SET_LOCATION_PAGE)

  private onPressSort = () =>
    this.props.actionSheetAction.show({
      mfKeyTitle: 'page.item_feed.action_sheet.title.sort_items_by',
      chosenIndex: 0,
      items: this.props.sortOptions.map((sortOption) => ({
        ...getSortOptionMFProps({ ...this.props, sortOption, forActionSheet: true }),
        callback: () => this.props.cellAction.changeSorting(this.props.feedType, sortOption),
      })),
    })

  private renderFilter(
    name: 'category' | 'location',
    isOn: boolean,
    icon: ImageSourcePropType,
    onPress: () => void,
  ) {
    const mfKey = `view.productlist.floating_button.${name}` as const
    const label = isOn
      ? translate('view.productlist.floating_button.is_set', { NAME: translate(mfKey) })
      : translate(mfKey)
    // On a narrow screen the icons would leave too little room for the list's order.
    const shownIcon = this.props.isNarrow && !isOn ? undefined : icon
    return <Pill text={{ mfKey }} label={label} icon={shownIcon} isOn={isOn} onPress={onPress} />
  }

  private renderSort() {
    const [sortOption, ...others] = this.props.sortOptions
    if (!sortOption || this.props.hideSort) return null
    const text = getSortOptionMFProps({ ...this.props, sortOption })
    return (
      <Pill
        isLast
        text={text}
        label={translate('view.productlist.floating_button.sort', { ORDER: textOf(text) })}
        icon={SORT_ICONS[sortOption]}
        disabled={others.length === 0}
        onPress={this.onPressSort}
      >
        {others.length > 0 && <Icon source={iconDropDown} style={styles.icon} />}
      </Pill>
    )
  }

  override render() {
    const { settings, isCustomLocationSet: isElsewhere } = this.props
    const { supportCategory, supportCustomLocation, categoryKeys } = settings
    const isNarrowed = categoryKeys.length > 0
    return (
      <View
        role="toolbar"
        style={[
          styles.bar,
          PixelRatio.getFontScale() > 1 && styles.wrapping,
          !supportCategory && !supportCustomLocation && styles.centred,
        ]}
      >
        <GradientView {...BACKING} style={styles.backing} />
        {supportCategory &&
          this.renderFilter(
            'category',
            isNarrowed,
            isNarrowed ? iconFilterOn : iconFilter,
            this.onPressCategory,
          )}
        {supportCustomLocation &&
          this.renderFilter(
            'location',
            isElsewhere,
            isElsewhere ? iconPlaceOn : iconPlace,
            this.onPressLocation,
          )}
        {this.renderSort()}
      </View>
    )
  }
}

/** The pills that float over a list: its categories, its place and its order. */
export const ProductListControlBar = connector(ControlBar)

const styles = StyleSheet.create({
  bar: {
    minHeight: FLOATING_BUTTON_CONTROL_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingLeft: space.l,
    paddingRight: space.xs,
  },
  wrapping: { flexWrap: 'wrap', paddingVertical: space.s },
  backing: { position: 'absolute', inset: 0 },
  centred: { justifyContent: 'center', paddingRight: space.l },
  pill: {
    ...shadow,
    minHeight: PILL_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.s,
    borderRadius: PILL_HEIGHT / 2,
    backgroundColor: color.surface,
  },
  pillOn: { backgroundColor: color.brand },
  yielding: { flexShrink: 1 },
  icon: { flexShrink: 0 },
  text: { flexShrink: 1, fontSize: 13, color: color.textMuted },
  textOn: { color: color.onBrand, fontWeight: 'bold' },
})
