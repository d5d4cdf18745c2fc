import { memo, useDeferredValue } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { deviceInfo } from '../../device/phone/platform'
import { shortcutWidth } from '../feeds/grid/gridGeometry'
import { MFText } from '../i18n/MFText'
import type { MessageKey } from '../i18n/translate'
import iconGroups from '../img/generated/ic_landing_group.png'
import iconFree from '../img/generated/ic-landing-free.png'
import iconViewed from '../img/generated/ic-landing-recently-viewed.png'
import iconFriends from '../img/generated/ic-landing-tolvane-friends.png'
import { push } from '../navigation/navigationAction'
import { searchForCategory } from '../search/searchAction'
import type { Thunk } from '../store/action'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { getCategories } from '../store/entities/entitySelectors'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Icon } from '../ui/pictures/Icon'
import { Strip } from '../ui/scrolling/Strip'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'
import { CATEGORY_LOOKS } from './categoryLooks'

type Shortcut = [label: MessageKey, icon: ImageSourcePropType, open: () => Thunk]

const openCategory =
  (key: string): Thunk =>
  (dispatch, getState) => {
    const category = getCategories(getState()).find((one) => one.key === key)?.name
    if (!category) return
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_PRESS_A_CATEGORY_IN_CATEGORY_TAB, { category }))
    dispatch(searchForCategory(key))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_SEARCHED_FOR_CATEGORY, { category, via: 'landing' }))
  }

/** Column after column, the upper one first. */
const SHORTCUTS: Shortcut[] = [
  ['page.feed.landing.group', iconGroups, () => push(PAGE_NAMES.GROUP_TAB_PAGE)],
  ['page.feed.landing.tolvane_friends', iconFriends, () => push(PAGE_NAMES.FRIEND_PRODUCT_PAGE)],
  ...Object.entries(CATEGORY_LOOKS).map(
    ([key, [label, icon]]): Shortcut => [label, icon, () => openCategory(key)],
  ),
  ['page.feed.landing.free', iconFree, () => push(PAGE_NAMES.FREE_PRODUCT_PAGE)],
  ['page.feed.landing.recently_viewed', iconViewed, () => push(PAGE_NAMES.RECENTLY_VIEWED_PRODUCT_PAGE)],
]

const columnsOf = (rows: number) =>
  SHORTCUTS.flatMap((_, index) => (index % rows === 0 ? [SHORTCUTS.slice(index, index + rows)] : []))
const ONE_ROW = columnsOf(1)
const TWO_ROWS = columnsOf(2)

const connector = connectTo((state) => ({ screenWidth: state.device.width }))

const renderShortcut = ([label, icon, open]: Shortcut) => (
  <Touchable key={label} hasText style={styles.shortcut} onPress={() => store.dispatch(open())}>
    <Icon source={icon} size={48} />
    <MFText mfKey={label} numberOfLines={1} style={styles.label} />
  </Touchable>
)

const Column = memo(({ shortcuts, width }: { shortcuts: Shortcut[]; width: number }) => (
  <View style={[styles.column, { minWidth: width }]}>{shortcuts.map(renderShortcut)}</View>
))

function Shortcuts({ screenWidth }: ConnectedProps<typeof connector>) {
  const columns = deviceInfo.isSmallScreen ? ONE_ROW : TWO_ROWS
  const width = shortcutWidth(screenWidth)
  // The columns beyond the edge follow when the first screen is drawn.
  const count = useDeferredValue(columns.length, Math.ceil(screenWidth / width))
  return (
    <Strip style={styles.strip}>
      {columns.slice(0, count).map((column) => (
        <Column key={column[0]?.[0]} shortcuts={column} width={width} />
      ))}
    </Strip>
  )
}

/** Shortcuts into the categories and the special feeds: two rows, but one where listings would hardly show. */
export const CategoryLandingList = connector(Shortcuts)

const styles = StyleSheet.create({
  strip: { flexGrow: 0, backgroundColor: color.surface },
  column: { gap: space.m, paddingVertical: space.m },
  shortcut: { alignItems: 'center', gap: space.xs, paddingHorizontal: space.xs, borderRadius: radius.card },
  label: { ...typography.caption, color: color.text, textAlign: 'center' },
})
