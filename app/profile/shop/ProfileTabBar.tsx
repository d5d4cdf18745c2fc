import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconLikes from '../../img/generated/ic_profile_tab_likes.png'
import iconSelling from '../../img/generated/ic_profile_tab_selling.png'
import iconTrust from '../../img/generated/ic_profile_tab_trust.png'
import { getTrustCount } from '../../people/tolvaneUser'
import {
  PROFILE_PAGE_TAB_LIKES,
  PROFILE_PAGE_TAB_SELLING,
  PROFILE_PAGE_TAB_TRUST,
} from '../../store/vocabulary/profileTabs'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'
import type { ShopColors } from './shopColors'

export const TAB_BAR_HEIGHT = 56

type User = Partial<RecordOf<'tolvane_user'>>

const TABS = [
  {
    key: PROFILE_PAGE_TAB_SELLING,
    name: 'selling',
    icon: iconSelling,
    countOf: (user: User) => (user.selling_count ?? 0) + (user.preexchange_product_count ?? 0),
  },
  { key: PROFILE_PAGE_TAB_TRUST, name: 'trust', icon: iconTrust, countOf: getTrustCount },
  {
    key: PROFILE_PAGE_TAB_LIKES,
    name: 'likes',
    icon: iconLikes,
    countOf: (user: User) => user.product_like_count ?? 0,
  },
] as const

export type ProfileTab = (typeof TABS)[number]['key']

interface Props {
  user: User
  colors: ShopColors
  onSelectTab?(tab: ProfileTab): void
  style?: StyleProp<ViewStyle>
}

/** The listings are always the tab on show; the other two lead to pages of their own. */
export function ProfileTabBar({ user, colors, onSelectTab, style }: Props) {
  return (
    <View role="tablist" style={[styles.bar, { backgroundColor: colors.tab_background }, style]}>
      {TABS.map(({ key, name, icon, countOf }) => {
        const isSelected = key === PROFILE_PAGE_TAB_SELLING
        const tone = isSelected ? colors.tab_highlight : colors.tab_inactive_color
        const [count, title] = [String(countOf(user)), translate(`page.profile.tab_bar.${name}`)]
        return (
          <Touchable
            key={key}
            role="tab"
            aria-selected={isSelected}
            accessibilityLabel={`${title}, ${count}`}
            feedback="highlight"
            disabled={!onSelectTab}
            style={[styles.tab, isSelected && { borderColor: tone }]}
            onPress={() => onSelectTab?.(key)}
          >
            <View style={styles.line}>
              <Icon source={icon} tintColor={tone} />
              <MFText preformatted={count} allowFontScaling={false} style={[styles.count, { color: tone }]} />
            </View>
            <MFText
              preformatted={title}
              allowFontScaling={false}
              style={[typography.caption, { color: tone }]}
            />
          </Touchable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { minHeight: TAB_BAR_HEIGHT, flexDirection: 'row', borderTopWidth: 1, borderColor: color.pressed },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingTop: 3,
    borderBottomWidth: 3,
    borderColor: 'transparent',
    outlineOffset: -2,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  count: { fontSize: 20, lineHeight: 24 },
})
