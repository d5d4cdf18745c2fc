import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { fullNameNotReserved } from '../../../contract/nameRules'
import { ignore } from '../../../device/core/settling'
import chatIcon from '../../img/generated/ic-paper-chat.png'
import type { Thunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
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
import { updateWithAttributes } from '../me/ownRecords'
import { validateFullName } from '../signIn/formValidators'
import type { NameDialogContext, NameDialogOptions } from './authGate'

const UNKNOWN_SELLER = 'seller'

const goOnUnderName =
  (fullName: string): Thunk =>
  (dispatch) => {
    if (!fullNameNotReserved(fullName)) {
      dispatch(alertAction.ok({ mfKeyTitle: 'page.edit_profile.alert.title.fill_in_name' }))
      return
    }
    void TolvaneDialog.dismiss()
    dispatch(updateWithAttributes({ fullName })).then(() => eventBus.emit(ACTION_USER_LOGIN), ignore)
  }

function NameCard({ seller, noDismiss }: NameDialogContext & NameDialogOptions) {
  const [fullName, setFullName] = useState('')
  useEffect(() => {
    store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_PROMPT_ANONYMOUS_USERNAME))
  }, [])

  const isLongEnough = validateFullName(fullName)
  const submit = () => {
    if (isLongEnough) store.dispatch(goOnUnderName(fullName))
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
        onChangeText={setFullName}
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
}

/** Lets somebody without an account chat under a name. */
export const NameDialog = {
  show({ onCancel, noDismiss }: NameDialogOptions = {}, { seller }: NameDialogContext = {}) {
    TolvaneDialog.show({
      noDismiss,
      renderDialog: () => <NameCard seller={seller} noDismiss={noDismiss} />,
      onCancel() {
        eventBus.emit(ACTION_USER_LOGIN_CANCELLED)
        onCancel?.()
      },
    })
  },
}

const styles = StyleSheet.create({ icon: { marginRight: space.s } })
