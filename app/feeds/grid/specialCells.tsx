import { type ImageSourcePropType, StyleSheet, View, type ViewStyle } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import pictureSell from '../../img/generated/ic_cell_sell.png'
import pictureTeam from '../../img/generated/ic_cell_team.png'
import pictureHelp from '../../img/generated/ic-landing-community.png'
import iconClose from '../../img/generated/profile-cancel.png'
import { IconButton } from '../../ui/buttons/IconButton'
import { Icon } from '../../ui/pictures/Icon'
import { Bone } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { bandHeight } from './InfoBand'

// The cells of the grid that hold no listing.

interface Look {
  picture: ImageSourcePropType
  title: MessageKey
  text?: MessageKey
}

const LOOKS = {
  default: { picture: pictureSell, title: 'what_are_you_selling_today' },
  'sell-in-group': { picture: pictureSell, title: 'sell_in_group' },
  team: {
    picture: pictureTeam,
    title: 'product_list_team_placecholder_title',
    text: 'product_list_team_placecholder_description',
  },
  'mutual-aids-cover': { picture: pictureHelp, title: 'view.productlist.cell.mutual_aids_cover' },
} satisfies Record<string, Look>

export type PlaceholderType = Exclude<keyof typeof LOOKS, 'mutual-aids-cover'>

interface Props {
  kind: keyof typeof LOOKS
  frame: ViewStyle
  onPress(): void
  onClose?(): void
}

/** The cell is as large as a listing's, whatever stands in it. */
const FITTING = { maxFontSizeMultiplier: 1.2 }

export function SpecialCell({ kind, frame, onPress, onClose }: Props) {
  const { picture, title, text }: Look = LOOKS[kind]
  return (
    <View style={[styles.cell, frame]}>
      <Touchable hasText style={styles.card} onPress={() => onPress()}>
        <Icon source={picture} />
        <MFText {...FITTING} mfKey={title} style={styles.title} />
        {text && <MFText {...FITTING} mfKey={text} style={styles.text} />}
      </Touchable>
      {onClose && (
        <IconButton
          source={iconClose}
          iconSize={16}
          mfKeyLabel="verb.close"
          style={styles.close}
          onPress={() => onClose()}
        />
      )}
    </View>
  )
}

/** The shape of a cell that is on its way. */
export const CellBones = ({ frame }: Pick<Props, 'frame'>) => (
  <View style={[styles.cell, styles.bones, frame]}>
    <Bone height="auto" borderRadius={0} style={styles.photoBone} />
    <View style={[styles.bandBones, { height: bandHeight() }]}>
      <Bone width="55%" height={8} />
      <Bone width="18%" height={8} />
    </View>
  </View>
)

const styles = StyleSheet.create({
  cell: { position: 'absolute' },
  card: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    padding: space.m,
    borderRadius: radius.control,
    backgroundColor: color.brandSoft,
  },
  title: { ...typography.small, fontWeight: 'bold', textAlign: 'center' },
  text: { ...typography.caption, color: color.text, textAlign: 'center' },
  bones: { borderRadius: radius.control, overflow: 'hidden', backgroundColor: color.surface },
  photoBone: { flex: 1, backgroundColor: color.border },
  bandBones: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space.s,
  },
  close: { position: 'absolute', top: 0, right: 0 },
})
