import { StyleSheet, View } from 'react-native'
import { type ShopTheme, THEME_COLORS } from '../../../contract/people/peopleRecords'
import { MFText } from '../../i18n/MFText'
import iconBackground from '../../img/generated/ic_customize_background.png'
import iconBar from '../../img/generated/ic_customize_navigation_bar.png'
import iconHighlight from '../../img/generated/ic_customize_tab_highlight.png'
import iconInactive from '../../img/generated/ic_customize_tab_inactive.png'
import iconText from '../../img/generated/ic_customize_text.png'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'
import { shopColorsOf, solidColorOf, type ThemeKey } from '../shop/shopColors'
import { ResetButton, ThemeColorItem } from './ThemeColorItem'

const ICONS = {
  navigation_bar: iconBar,
  navigation_bar_text: iconBar,
  shop_name: iconText,
  background: iconBackground,
  text: iconText,
  tab_highlight: iconHighlight,
  tab_inactive_color: iconInactive,
  tab_background: iconBackground,
}

interface Props {
  theme: ShopTheme | null | undefined
  defaultTheme?: ShopTheme
  /** The colours are only shown, and a press anywhere on them calls `onPress`. */
  isPlaceholder?: boolean
  onPress?(): void
  onColorChange?(themKey: ThemeKey, color: string): void
  onResetAllPress?(): void
}

/** The eight colours of a shop. */
export function ShopThemeSection({
  theme,
  defaultTheme,
  isPlaceholder,
  onPress,
  onColorChange,
  onResetAllPress,
}: Props) {
  const shown = shopColorsOf(theme)
  const items = THEME_COLORS.map((key) => {
    const chosen = solidColorOf(theme?.[key])
    return (
      <ThemeColorItem
        key={key}
        themKey={key}
        color={(chosen && theme?.[key]) ?? shown[key]}
        defaultColor={defaultTheme?.[key]}
        iconSource={ICONS[key]}
        isAdjusted={chosen !== undefined && chosen !== shown[key]}
        isPlaceholder={isPlaceholder}
        onColorChange={onColorChange}
      />
    )
  })
  return (
    <View style={styles.section}>
      <View style={styles.strip}>
        <MFText mfKey="page.customize_my_shop.item_header" style={styles.header} />
      </View>
      {isPlaceholder ? (
        <Touchable mfKeyLabel="page.customize_my_shop.title" feedback="highlight" onPress={() => onPress?.()}>
          {items}
        </Touchable>
      ) : (
        items
      )}
      {onResetAllPress && (
        <View style={styles.strip}>
          <ResetButton all onPress={onResetAllPress} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { backgroundColor: color.surface },
  strip: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    backgroundColor: color.placeholder,
  },
  header: { ...typography.small, color: color.textMuted, textAlign: 'center' },
})
