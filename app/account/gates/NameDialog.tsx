import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import chatIcon from '../../img/generated/ic-paper-chat.png'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN, ACTION_USER_LOGIN_CANCELLED } from '../../store/eventNames'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Button } from '../../ui/buttons/Button'
import { DialogCard } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { FormField } from '../../ui/forms/FormField'
import { space } from '../../ui/theme'
import { editProfileAction } from '../me/editProfileAction'
import { validateFullName } from '../signIn/formValidators'
import type { NameDialogContext, NameDialogOptions } from './authGate'

const UNKNOWN_SELLER = 'seller'

const connector = connectTo((state) => ({ fullName: state.editProfile.fullName ?? '' }), {
  editProfileAction,
})

type Props = NameDialogContext & NameDialogOptions & ConnectedProps<typeof connector>

const NameCard = connector(({ seller, noDismiss, fullName, editProfileAction }: Props) => {
  useEffect(() => {
    store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_PROMPT_ANONYMOUS_USERNAME))
  }, [])

  const isLongEnough = validateFullName(fullName)
  const submit = async () => {
    if (!isLongEnough) return
    void TolvaneDialog.dismiss()
    await editProfileAction.onEditProfilePageDonePressed()
    eventBus.emit(ACTION_USER_LOGIN)
  }
  return (
    <DialogCard
      mfKeyTitle="page.username.title"
      mfArgs={{ SELLER: seller?.display_first_name || UNKNOWN_SELLER }}
      onClose={noDismiss ? undefined : TolvaneDialog.cancel}
    >
      <FormField
        autoFocus
        kind="name"
        mfKeyPlaceholder="page.username.placeholder.username"
        value={fullName}
        onChangeText={editProfileAction.onFullNameTextInputChangeText}
        onSubmitEditing={submit}
      />
      <Button
        mfKey="page.username.button.start_chart"
        inlineIconSource={isLongEnough ? chatIcon : undefined}
        inlineIconPosition="left"
        inlineIconStyle={styles.icon}
        disabled={!isLongEnough}
        onPress={submit}
      />
    </DialogCard>
  )
})

/** Lets somebody without an account chat under a name. */
export const NameDialog = {
  show({ onCancel, noDismiss }: NameDialogOptions = {}, { seller }: NameDialogContext = {}) {
    TolvaneDialog.show({
      noDismiss,
      renderDialog: () => <NameCard seller={seller} noDismiss={noDismiss} />,
      onForceDismissByOther: () => eventBus.emit(ACTION_USER_LOGIN_CANCELLED),
      onCancel() {
        eventBus.emit(ACTION_USER_LOGIN_CANCELLED)
        onCancel?.()
      },
    })
  },
}

const styles = StyleSheet.create({ icon: { marginRight: space.s } })
