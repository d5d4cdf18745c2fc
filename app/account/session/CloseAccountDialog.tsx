import wavingHand from '../../img/generated/img_deactivate.png'
import mailbox from '../../img/generated/img_email_sent.png'
import { store } from '../../store/currentStore'
import { Button } from '../../ui/buttons/Button'
import { DialogCard, type DialogCardProps } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { DismissOnLogout } from './DismissOnLogout'
import { closeAccount, confirmCloseAccount, deactivate } from './logout'

type DialogType = 'deactivate-acc' | 'close-acc-step1' | 'close-acc-step2'

/** Where the link that confirms the closing is sent. An account that no link can reach is closed at once. */
function accountType() {
  const { email, username } = store.getState().privUser
  if (email) return 'email'
  return username ? 'mobile' : 'other'
}

async function onDeactivate() {
  await TolvaneDialog.dismiss()
  await store.dispatch(deactivate())
}

async function onLeaveForever() {
  await TolvaneDialog.dismiss()
  const isAtOnce = accountType() === 'other'
  await store.dispatch(isAtOnce ? confirmCloseAccount() : closeAccount())
  if (!isAtOnce) show({ dialogType: 'close-acc-step2' })
}

function wordingOf(dialogType: DialogType): DialogCardProps {
  const type = accountType()
  const sentBy = type === 'email' ? 'email' : 'mobile'
  switch (dialogType) {
    case 'deactivate-acc':
      return {
        picture: wavingHand,
        mfKeyTitle: 'dialog.close_account.deactivate-acc.title',
        mfKeyText: 'dialog.close_account.deactivate-acc.description',
      }
    case 'close-acc-step1':
      return {
        mfKeyTitle: 'dialog.close_account.close-acc-step1.title',
        mfKeyText: `dialog.close_account.close-acc-step1.description.${type}`,
        mfArgs: { EMAIL: store.getState().privUser.email ?? '' },
      }
    case 'close-acc-step2':
      return {
        picture: mailbox,
        mfKeyTitle: `dialog.close_account.close-acc-step2.title.${sentBy}`,
        mfKeyText: `dialog.close_account.close-acc-step2.description.${sentBy}`,
      }
  }
}

function show({ dialogType }: { dialogType: DialogType }) {
  const wording = wordingOf(dialogType)
  const isQuestion = dialogType !== 'close-acc-step2'
  TolvaneDialog.show({
    renderDialog: () => (
      <DialogCard {...wording}>
        <DismissOnLogout />
        {isQuestion && (
          <Button
            kind="secondary"
            mfKey="dialog.close_account.button.deactivate_account"
            onPress={onDeactivate}
          />
        )}
        {dialogType === 'close-acc-step1' && (
          <Button
            kind="secondary"
            mfKey="dialog.close_account.button.close_account"
            onPress={onLeaveForever}
          />
        )}
        <Button mfKey={isQuestion ? 'verb.cancel' : 'adverb.ok'} onPress={TolvaneDialog.dismiss} />
      </DialogCard>
    ),
  })
}

/** Deactivates the account until the next login, or closes it for good. */
export const CloseAccountDialog = { show }
