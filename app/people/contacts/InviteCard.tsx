import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import iconRewind from '../../img/generated/rewind_btn.png'
import circle1 from '../../img/generated/tolvane-invite-circle-1.png'
import circle2 from '../../img/generated/tolvane-invite-circle-2.png'
import circle3 from '../../img/generated/tolvane-invite-circle-3.png'
import circle4 from '../../img/generated/tolvane-invite-circle-4.png'
import circle5 from '../../img/generated/tolvane-invite-circle-5.png'
import circle6 from '../../img/generated/tolvane-invite-circle-6.png'
import { Button } from '../../ui/buttons/Button'
import { IconButton } from '../../ui/buttons/IconButton'
import { Icon } from '../../ui/pictures/Icon'
import { color, space, TOUCH_TARGET, typography } from '../../ui/theme'

const CIRCLES = [circle1, circle2, circle3, circle4, circle5, circle6]
const EMOJIS = [...'🍏🍎🍐🍊🍋🍌🍉🍇🍓🍈🍒🍑🍍🍅🍆🌶🌽🍠']

export const randomLook = () => ({
  inviteCircleIndex: Math.floor(Math.random() * CIRCLES.length),
  emojisIndex: Math.floor(Math.random() * EMOJIS.length),
})

export type CardLook = ReturnType<typeof randomLook>

export interface CardFace extends CardLook {
  name: string
  inDegree: number
  canRewind: boolean
}

interface Props extends CardFace {
  onRewind?(): void
  onSkip?(): void
  onInvite?(): void
}

/** One contact, to invite or to skip. */
export function InviteCard({ name, inDegree, canRewind, onRewind, onSkip, onInvite, ...look }: Props) {
  return (
    <View style={styles.card}>
      <View style={styles.contact}>
        <Icon source={CIRCLES[look.inviteCircleIndex] ?? circle1} />
        <View style={styles.texts}>
          <MFText
            mfKey="page.item_feed.label.invite_someone"
            mfArgs={{ EMOJI: EMOJIS[look.emojisIndex], NAME: name }}
            numberOfLines={1}
            style={styles.name}
          />
          <MFText
            mfKey="page.item_feed.label.has_friends_on_tolvane"
            mfArgs={{ NUM: inDegree }}
            numberOfLines={1}
            style={typography.caption}
          />
        </View>
      </View>
      <View style={styles.buttons}>
        <View style={styles.rewind}>
          {canRewind && (
            <IconButton source={iconRewind} mfKeyLabel="interface.previous_contact" onPress={onRewind} />
          )}
        </View>
        <Button
          kind="text"
          mfKey="verb.skip"
          style={styles.button}
          textStyle={styles.skip}
          onPress={onSkip}
        />
        <Button mfKey="verb.invite" style={styles.button} onPress={onInvite} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { flex: 1, padding: space.l },
  contact: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.m, paddingBottom: space.m },
  texts: { flex: 1, gap: space.xs },
  name: { ...typography.small, fontWeight: 'bold', color: color.heading },
  buttons: { flexDirection: 'row', gap: space.s },
  rewind: { width: 54, alignItems: 'center' },
  button: { flex: 1, minHeight: TOUCH_TARGET, paddingHorizontal: 0 },
  skip: { color: color.textMuted },
})
