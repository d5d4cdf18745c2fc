import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import iconAdd from '../../img/generated/ic_group_add_member.png'
import iconCamera from '../../img/generated/ic_group_change_picture.png'
import arrow from '../../img/generated/icon_chevron_right.png'
import { Button } from '../../ui/buttons/Button'
import { AutoGrowingTextInput } from '../../ui/forms/AutoGrowingTextInput'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, lineBelow, listRow, space, typography } from '../../ui/theme'

// The rows of a group's info page. A row without its handler is read-only.

export const CoverRow = ({ url, onPress }: { url?: string; onPress?(): void }) => (
  <View style={styles.cover}>
    {url && (
      <CustomImage aria-hidden source={{ uri: url }} resizeMode="cover" style={StyleSheet.absoluteFill} />
    )}
    {onPress && (
      <Touchable
        mfKeyLabel="page.group_info.take_group_photo.hint"
        style={styles.veil}
        onPress={() => onPress()}
      >
        <Icon source={iconCamera} />
      </Touchable>
    )}
  </View>
)

const Titled = ({ mfKey, children }: { mfKey: MessageKey; children: ReactNode }) => (
  <View style={styles.titled}>
    <MFText mfKey={mfKey} style={typography.caption} />
    {children}
  </View>
)

interface TextRowProps {
  mfKey: MessageKey
  text: string
  isOneLine?: boolean
  onChangeText?(text: string): void
}

export function TextRow({ mfKey, text, isOneLine, onChangeText }: TextRowProps) {
  if (!onChangeText) {
    return (
      <Titled mfKey={mfKey}>
        <MFText selectable preformatted={text} style={rowStyles.title} />
      </Titled>
    )
  }
  return (
    <Titled mfKey={mfKey}>
      <AutoGrowingTextInput
        aria-label={translate(mfKey)}
        minHeight={28}
        maxLength={isOneLine ? 500 : 10_000}
        value={text}
        style={rowStyles.title}
        containerStyle={styles.editable}
        onChangeText={(typed) => onChangeText(isOneLine ? typed.replaceAll('\n', '') : typed)}
      />
    </Titled>
  )
}

interface LinkRowsProps {
  link: string
  onPressLink?(): void
  onPressCopy(): void
  onPressShare(): void
}

export const LinkRows = ({ link, onPressLink, onPressCopy, onPressShare }: LinkRowsProps) => (
  <>
    <Touchable hasText disabled={!onPressLink} style={styles.inset} onPress={() => onPressLink?.()}>
      <Titled mfKey="page.group_info.group_link">
        <MFText preformatted={link} numberOfLines={1} style={styles.link} />
      </Titled>
    </Touchable>
    <View style={styles.share}>
      <Button kind="text" mfKey="page.group_info.copy_link" style={styles.half} onPress={onPressCopy} />
      <Button kind="text" mfKey="page.group_info.share_link" style={styles.half} onPress={onPressShare} />
    </View>
  </>
)

export const OptionRow = ({
  mfKey,
  value,
  onPress,
}: {
  mfKey: MessageKey
  value?: string
  onPress?(): void
}) => (
  <Touchable
    hasText
    feedback="highlight"
    disabled={!onPress}
    style={rowStyles.row}
    onPress={() => onPress?.()}
  >
    <View style={styles.texts}>
      <MFText mfKey={mfKey} style={rowStyles.title} />
      <MFText preformatted={value} style={styles.value} />
    </View>
    {onPress && <Icon source={arrow} />}
  </Touchable>
)

export const MembersHeader = ({ count, onPressAdd }: { count: number; onPressAdd(): void }) => (
  <>
    <MFText
      role="heading"
      mfKey="page.group_info.members_header"
      mfArgs={{ NUM: count }}
      style={styles.band}
    />
    <Touchable
      hasText
      feedback="highlight"
      style={[rowStyles.row, rowStyles.tall]}
      onPress={() => onPressAdd()}
    >
      <Icon source={iconAdd} />
      <MFText mfKey="page.group_info.add_member" style={[rowStyles.title, styles.half]} />
      <Icon source={arrow} />
    </Touchable>
  </>
)

export const rowStyles = StyleSheet.create({
  row: { ...listRow, ...lineBelow, minHeight: 49 },
  tall: { minHeight: 65 },
  title: { ...typography.body, color: color.heading },
})

const styles = StyleSheet.create({
  cover: { height: 183, backgroundColor: color.placeholder },
  veil: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    outlineOffset: -2,
    backgroundColor: 'rgba(0, 0, 0, 0.1)',
  },
  titled: { gap: space.xs, paddingHorizontal: space.l, paddingTop: space.l },
  editable: { paddingBottom: space.xs, borderBottomWidth: 1, borderColor: color.border },
  inset: { outlineOffset: -2 },
  link: { ...typography.small, color: color.textMuted },
  share: { ...lineBelow, flexDirection: 'row', paddingVertical: space.xs },
  half: { flex: 1 },
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.s },
  value: { ...typography.small, marginLeft: 'auto', textAlign: 'right', color: color.textMuted },
  band: {
    ...typography.small,
    fontWeight: 'bold',
    color: color.textMuted,
    paddingHorizontal: space.l,
    paddingTop: space.l,
    paddingBottom: space.s,
    backgroundColor: color.ground,
  },
})
