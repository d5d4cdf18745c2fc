import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconPrivate from '../../img/generated/ic_private_group.png'
import iconPublic from '../../img/generated/ic_public_group.png'
import { DialogCard, showSheet } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { SelectionIcon } from '../../ui/forms/SelectionIcon'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, listRow, space, typography } from '../../ui/theme'

const TITLE = 'page.new_group.privacy_panel.title'

const CHOICES = [
  { isPublic: true, icon: iconPublic, mfKey: 'page.new_group.public_group' },
  { isPublic: false, icon: iconPrivate, mfKey: 'page.new_group.private_group' },
] as const

export function showPrivacyPanel(isPublicNow: boolean, onChoose: (isPublic: boolean) => void) {
  const renderChoice = ({ isPublic, icon, mfKey }: (typeof CHOICES)[number]) => (
    <Touchable
      key={mfKey}
      hasText
      role="radio"
      aria-checked={isPublic === isPublicNow}
      feedback="highlight"
      style={styles.row}
      onPress={() => {
        onChoose(isPublic)
        void TolvaneDialog.dismiss()
      }}
    >
      <Icon source={icon} />
      <View style={styles.texts}>
        <MFText mfKey={mfKey} style={styles.title} />
        <MFText mfKey={`${mfKey}.description`} style={styles.description} />
      </View>
      <SelectionIcon selected={isPublic === isPublicNow} />
    </Touchable>
  )
  showSheet({
    renderDialog: () => (
      <DialogCard
        kind="sheet"
        mfKeyTitle={TITLE}
        contentStyle={styles.content}
        onClose={TolvaneDialog.cancel}
      >
        <View role="radiogroup" aria-label={translate(TITLE)}>
          {CHOICES.map(renderChoice)}
        </View>
      </DialogCard>
    ),
  })
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: 0 },
  row: { ...listRow, paddingVertical: space.m },
  texts: { flex: 1 },
  title: { ...typography.body, color: color.heading },
  description: { ...typography.small, color: color.textMuted },
})
