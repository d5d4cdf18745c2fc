import picture from '../../img/generated/img_address_book.png'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { Button } from '../../ui/buttons/Button'
import { DialogCard } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { color, typography } from '../../ui/theme'

export const WHY_CONTACTS = {
  mfKeyTitle: 'permission.contact.title.tolvane_friends',
  mfKeyContent: 'permission.contact.content.tolvane_friends',
} as const

function ContactPermissionDialog(props: { onAllowPress(): void; onNotNowPress(): void }) {
  return (
    <DialogCard picture={picture} mfKeyTitle={WHY_CONTACTS.mfKeyTitle} mfKeyText={WHY_CONTACTS.mfKeyContent}>
      <Button mfKey="phrase.allow_access" onPress={props.onAllowPress} />
      <Button
        kind="text"
        mfKey="phrase.not_now"
        textStyle={[typography.small, { color: color.textMuted }]}
        onPress={props.onNotNowPress}
      />
    </DialogCard>
  )
}

function allow() {
  void TolvaneDialog.dismiss()
  inBackground(() => store.dispatch(permissionAction.requestContactPermissionDirectly(WHY_CONTACTS)))
}

/** Says what the address book is for, and asks the system when the person agrees. */
export function showContactPermissionDialog() {
  TolvaneDialog.show({
    renderDialog: () => (
      <ContactPermissionDialog onAllowPress={allow} onNotNowPress={() => TolvaneDialog.dismiss()} />
    ),
  })
}
