import type { ReactNode } from 'react'
import { type ImageSourcePropType, ScrollView, StyleSheet, View } from 'react-native'
import { useInsets } from '../../device/screen/screen'
import { AuthNeededTouchableOpacity } from '../account/gates/gatedControls'
import { MFText } from '../i18n/MFText'
import type { MessageKey } from '../i18n/translate'
import arrow from '../img/generated/ic-settings-item-arrow.png'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, space, typography } from '../ui/theme'

export interface SettingsItemProps {
  mfKey: MessageKey
  icon?: ImageSourcePropType
  /** For the ways out, which should not invite a tap. */
  isMuted?: boolean
  shouldShowSeparator?: boolean
  needAuthentication?: boolean
  /** Stands before the arrow. */
  accessory?: ReactNode
  onPress(): void
}

export function SettingsItem(props: SettingsItemProps) {
  const { mfKey, icon, isMuted, shouldShowSeparator, needAuthentication, accessory, onPress } = props
  const control = {
    hasText: true,
    feedback: 'highlight',
    style: styles.row,
    onPress: () => onPress(),
  } as const
  const content = (
    <>
      <View style={icon ? styles.iconCell : styles.inset}>{icon && <Icon source={icon} />}</View>
      <View style={[styles.textPart, shouldShowSeparator && styles.separated]}>
        <MFText mfKey={mfKey} style={[styles.title, isMuted && styles.muted]} />
        {accessory}
        <Icon source={arrow} />
      </View>
    </>
  )
  return needAuthentication ? (
    <AuthNeededTouchableOpacity {...control} via={`settingspage:${mfKey}`}>
      {content}
    </AuthNeededTouchableOpacity>
  ) : (
    <Touchable {...control}>{content}</Touchable>
  )
}

interface GroupProps {
  /** False stands for a row that is not offered just now. A group without rows is not drawn. */
  rows: readonly (SettingsItemProps | false)[]
  mfKeyFooter?: MessageKey
}

export function SettingsGroup({ rows, mfKeyFooter }: GroupProps) {
  const shown = rows.filter((row) => row !== false)
  if (shown.length === 0) return null
  return (
    <View>
      <View style={styles.group}>
        {shown.map((row, index) => (
          <SettingsItem key={row.mfKey} {...row} shouldShowSeparator={index < shown.length - 1} />
        ))}
      </View>
      {mfKeyFooter && <MFText mfKey={mfKeyFooter} style={styles.footer} />}
    </View>
  )
}

/** The body of a page that is made of `SettingsGroup`s. */
export function SettingsList({ children }: { children: ReactNode }) {
  const paddingBottom = space.xl + useInsets().bottom
  return (
    <ScrollView style={styles.list} contentContainerStyle={[styles.groups, { paddingBottom }]}>
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  list: { backgroundColor: color.ground },
  groups: { gap: space.l, paddingTop: space.l },
  group: {
    backgroundColor: color.surface,
    borderTopWidth: 1,
    borderBottomWidth: 1,
    borderColor: color.hairline,
  },
  footer: { ...typography.caption, paddingTop: space.s, paddingHorizontal: space.l },
  row: { minHeight: 50, flexDirection: 'row', outlineOffset: -2 },
  iconCell: { width: 50, alignItems: 'center', justifyContent: 'center' },
  inset: { width: space.l },
  textPart: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingVertical: space.s,
    paddingRight: space.m,
  },
  separated: { borderBottomWidth: 1, borderColor: color.hairline },
  title: { ...typography.body, flex: 1, color: color.heading },
  muted: { color: color.textMuted },
})
