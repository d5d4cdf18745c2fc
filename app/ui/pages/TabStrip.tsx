import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import { Touchable } from '../Touchable'
import { color, space, typography } from '../theme'

interface Props<Tab extends string> {
  tabs: readonly Tab[]
  selected: Tab
  labelOf(tab: Tab): MessageKey
  disabled?: boolean
  /** For titles of several words. */
  hasSmallText?: boolean
  onSelect(tab: Tab): void
}

/** The views of one page side by side, the one on show underlined. */
export function TabStrip<Tab extends string>({
  tabs,
  selected,
  labelOf,
  disabled,
  hasSmallText,
  onSelect,
}: Props<Tab>) {
  return (
    <View role="tablist" style={styles.tabs}>
      {tabs.map((tab) => (
        <Touchable
          key={tab}
          hasText
          role="tab"
          aria-selected={tab === selected}
          feedback="highlight"
          disabled={disabled}
          style={[styles.tab, tab === selected && styles.selectedTab]}
          onPress={() => onSelect(tab)}
        >
          <MFText
            mfKey={labelOf(tab)}
            maxFontSizeMultiplier={1.4}
            style={[
              hasSmallText ? typography.small : typography.body,
              styles.text,
              tab === selected && styles.selectedText,
            ]}
          />
        </Touchable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', borderBottomWidth: 1, borderColor: color.hairline },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingVertical: space.m,
    paddingHorizontal: space.s,
    marginBottom: -1,
    borderBottomWidth: 3,
    borderColor: 'transparent',
    outlineOffset: -2,
  },
  selectedTab: { borderColor: color.brand },
  text: { color: color.textMuted, fontWeight: 'bold', textAlign: 'center' },
  selectedText: { color: color.brandText },
})
