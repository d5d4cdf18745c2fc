import { StyleSheet, View } from 'react-native'
import { HELP_ICONS, HELP_ROWS } from '../../feeds/mutualAid/OfferTiles'
import type { HelpWith } from '../../feeds/mutualAid/serializeMutualAid'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import iconActive from '../../img/generated/ic-option-active.png'
import iconArrow from '../../img/generated/ic-settings-item-arrow.png'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, shadow, space, textAtLeast, typography } from '../../ui/theme'

// The form and the two pictures of an offer are made of the same rows. A picture has a fixed size, so its
// texts ignore the phone's font size.

interface FactProps {
  mfKey: MessageKey
  value?: string
  isPicture?: boolean
  onPress?(): void
}

export function FactRow({ mfKey, value = '', isPicture = false, onPress }: FactProps) {
  const look = isPicture ? styles.pictureValue : !onPress && styles.muted
  const content = (
    <>
      <MFText mfKey={mfKey} allowFontScaling={!isPicture} style={typography.small} />
      <MFText
        preformatted={value}
        numberOfLines={2}
        allowFontScaling={!isPicture}
        style={[styles.value, look]}
      />
    </>
  )
  if (!onPress) return <View style={[styles.row, isPicture && styles.pictureRow]}>{content}</View>
  return (
    <Touchable hasText style={styles.row} onPress={() => onPress()}>
      {content}
      <Icon source={iconArrow} />
    </Touchable>
  )
}

interface HelpProps {
  helpWith: HelpWith
  /** Without it the block is part of a picture. */
  onToggle?(option: keyof HelpWith): void
}

function OptionTile({ option, helpWith, onToggle }: HelpProps & { option: keyof HelpWith }) {
  const isOn = helpWith[option]
  const content = (
    <>
      <Icon source={HELP_ICONS[option][isOn ? 'on' : 'off']} />
      <MFText
        mfKey={`page.mutual_aids.help_with.option.${option}`}
        allowFontScaling={Boolean(onToggle)}
        style={[styles.option, isOn ? styles.optionOn : styles.muted]}
      />
      {isOn && <Icon source={iconActive} style={styles.badge} />}
    </>
  )
  if (!onToggle) return <View style={[styles.tile, isOn ? styles.tileOn : styles.greyed]}>{content}</View>
  return (
    <Touchable
      hasText
      role="checkbox"
      aria-checked={isOn}
      style={[styles.tile, styles.control, isOn && [styles.tileOn, shadow]]}
      onPress={() => onToggle(option)}
    >
      {content}
    </Touchable>
  )
}

export function HelpWithBlock(props: HelpProps) {
  const isPicture = !props.onToggle
  return (
    <View style={styles.block}>
      <MFText
        mfKey={`page.mutual_aids.label.help_with${isPicture ? '__viewshot' : ''}`}
        allowFontScaling={!isPicture}
        style={typography.small}
      />
      {HELP_ROWS.map((options) => (
        <View key={options[0]} style={styles.tiles}>
          {options.map((option) => (
            <OptionTile key={option} option={option} {...props} />
          ))}
        </View>
      ))}
      {!isPicture && <MFText mfKey="page.mutual_aids.hint.help_with" style={typography.small} />}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    borderBottomWidth: 1,
    borderColor: color.hairline,
  },
  pictureRow: { minHeight: 48 },
  value: { ...typography.body, flex: 1, textAlign: 'right', color: color.heading },
  pictureValue: { fontWeight: 'bold', textAlign: 'left' },
  muted: { color: color.textMuted },
  block: { gap: space.m, paddingTop: space.m },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m },
  tile: {
    flex: 1,
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingLeft: space.s,
    paddingRight: space.xs,
    borderWidth: 1.5,
    borderRadius: radius.card,
    borderColor: color.hairline,
    backgroundColor: color.surface,
  },
  control: textAtLeast(125),
  tileOn: { borderColor: color.brand },
  greyed: { backgroundColor: color.ground },
  option: { ...typography.small, flex: 1 },
  optionOn: { fontWeight: 'bold', color: color.heading },
  badge: { position: 'absolute', top: -7, right: -7 },
})
