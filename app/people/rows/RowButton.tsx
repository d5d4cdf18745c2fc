import { StyleSheet } from 'react-native'
import { useTapShield } from '../../../device/input/useTapShield'
import { AuthNeededTouchableOpacity } from '../../account/gates/gatedControls'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconStar from '../../img/generated/ic_follow_star.png'
import iconStars from '../../img/generated/ic_follow_stars.png'
import iconLetter from '../../img/generated/ic_invite_letter.png'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'

const HEIGHT = 24

const CALLING = { ink: color.onBrand, box: { backgroundColor: color.brand } }
const SETTLED = { ink: color.text, box: { backgroundColor: '#E3F4F6' } }
const DONE = { ink: color.textMuted, box: { borderWidth: 1, borderColor: color.border } }

const KINDS = {
  follow: { mfKey: 'page.profile.label.follow_user', icon: iconStar, ...CALLING },
  following: { mfKey: 'page.profile.label.following', icon: iconStar, ...SETTLED },
  friends: { mfKey: 'page.profile.label.friends', icon: iconStars, ...SETTLED },
  invite: { mfKey: 'verb.invite', icon: iconLetter, ...CALLING },
  invited: { mfKey: 'verb.invited', icon: iconLetter, ...DONE },
} as const

export type RowButtonKind = keyof typeof KINDS

interface Props {
  kind: RowButtonKind
  /** Whose row it is: a list has many buttons with the same text. */
  name: string
  disabled?: boolean
  onPress?(): void
}

/** The small button at the end of a person's row. Somebody without an account logs in first. */
export function RowButton({ kind, name, disabled, onPress }: Props) {
  const { mfKey, icon, ink, box } = KINDS[kind]
  // The second half of a double tap would already take the follow back.
  useTapShield(kind === 'following' || kind === 'friends')
  const title = translate(mfKey)
  return (
    <AuthNeededTouchableOpacity
      via={undefined}
      accessibilityLabel={`${title} ${name}`}
      hitSlop={(TOUCH_TARGET - HEIGHT) / 2}
      disabled={disabled}
      style={[styles.button, box]}
      onPress={() => onPress?.()}
    >
      <Icon source={icon} tintColor={ink} />
      <MFText
        preformatted={title}
        numberOfLines={1}
        maxFontSizeMultiplier={1.4}
        style={[styles.title, { color: ink }]}
      />
    </AuthNeededTouchableOpacity>
  )
}

const styles = StyleSheet.create({
  button: {
    minWidth: 90,
    minHeight: HEIGHT,
    marginLeft: 'auto',
    paddingHorizontal: space.s,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    borderRadius: radius.control,
    outlineOffset: 2,
  },
  title: { ...typography.caption, fontWeight: 'bold' },
})
