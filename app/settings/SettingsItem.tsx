import type { ReactNode } from 'react'
import { type ImageSourcePropType, ScrollView, StyleSheet, View } from 'react-native'
import { AuthNeededTouchableOpacity } from '../account/gates/gatedControls'
import { MFText } from '../i18n/MFText'
import { type MessageKey, translate } from '../i18n/translate'
import arrow from '../img/generated/ic-settings-item-arrow.png'
import { SwitchRow } from '../ui/forms/SwitchRow'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, space, textAtLeast, typography } from '../ui/theme'

interface SettingsItemProps {
  mfKey: MessageKey
  icon?: ImageSourcePropType
  /** For the ways out, which should not invite a tap. */
  isMuted?: boolean
  shouldShowSeparator?: boolean
  needAuthentication?: boolean
  /** The value that is set. */
  optionMfKey?: MessageKey
  /** Stands before the arrow. */
  accessory?: ReactNode
  onPress(): void
}

function SettingsItem(props: SettingsItemProps) {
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
        <View style={styles.texts}>
          <MFText mfKey={mfKey} style={[styles.title, isMuted && styles.muted]} />
          {props.optionMfKey && <MFText mfKey={props.optionMfKey} style={styles.option} />}
          {accessory}
        </View>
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

interface SwitchProps {
  mfKey: MessageKey
  mfKeyDescription?: MessageKey
  checked: boolean
  shouldShowSeparator?: boolean
  onCheck(checked: boolean): void
}

function SettingsSwitch({ shouldShowSeparator, ...row }: SwitchProps) {
  return (
    <SwitchRow
      {...row}
      style={[styles.row, styles.switchRow, shouldShowSeparator && styles.separated]}
      labelStyle={styles.label}
    />
  )
}

interface GroupProps {
  /** False stands for a row that is not offered just now. A group without rows is not drawn. */
  rows: readonly (SettingsItemProps | SwitchProps | false)[]
  mfKeyHeader?: MessageKey
  headerIcon?: ImageSourcePropType
  mfKeyFooter?: MessageKey
}

export function SettingsGroup({ rows, mfKeyHeader, headerIcon, mfKeyFooter }: GroupProps) {
  const shown = rows.filter((row) => row !== false)
  if (shown.length === 0) return null
  return (
    <View role={mfKeyHeader && 'group'} aria-label={mfKeyHeader && translate(mfKeyHeader)}>
      {mfKeyHeader && (
        <View style={styles.header}>
          {headerIcon && <Icon source={headerIcon} />}
          <MFText mfKey={mfKeyHeader} style={styles.headerText} />
        </View>
      )}
      <View style={settingsCard}>
        {shown.map((row, index) => {
          const shouldShowSeparator = index < shown.length - 1
          return 'checked' in row ? (
            <SettingsSwitch key={row.mfKey} {...row} shouldShowSeparator={shouldShowSeparator} />
          ) : (
            <SettingsItem key={row.mfKey} {...row} shouldShowSeparator={shouldShowSeparator} />
          )
        })}
      </View>
      {mfKeyFooter && <MFText mfKey={mfKeyFooter} style={styles.footer} />}
    </View>
  )
}

/** The body of a page that is made of `SettingsGroup`s. */
export function SettingsList({ children }: { children: ReactNode }) {
  return (
    <ScrollView style={styles.list} contentContainerStyle={styles.groups}>
      {children}
    </ScrollView>
  )
}

/** The white band on which a group's rows stand. */
export const settingsCard = {
  backgroundColor: color.surface,
  borderTopWidth: 1,
  borderBottomWidth: 1,
  borderColor: color.hairline,
}

const styles = StyleSheet.create({
  list: { backgroundColor: color.ground },
  groups: { gap: space.l, paddingTop: space.l, paddingBottom: space.xl },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingVertical: space.s,
    paddingHorizontal: space.l,
  },
  headerText: { ...typography.caption, fontWeight: 'bold' },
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
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.s },
  separated: { borderBottomWidth: 1, borderColor: color.hairline },
  title: { ...typography.body, ...textAtLeast(100), color: color.heading },
  label: { ...typography.body, color: color.heading },
  option: { ...typography.body, marginLeft: 'auto', color: color.textMuted },
  switchRow: { marginLeft: space.l, paddingRight: space.l, paddingVertical: space.s },
  muted: { color: color.textMuted },
})
