import { Component } from 'react'
import { DismissOnLogout } from '../account/session/DismissOnLogout'
import { unlistMyProductAndLogout, updateEmailAndLogout } from '../account/session/logout'
import { validateEmail } from '../account/signIn/formValidators'
import type { AsyncThunk } from '../store/action'
import { alertAction } from '../store/alerts/alertAction'
import { store } from '../store/currentStore'
import { textKey } from '../store/storage/keptTexts'
import { Button } from '../ui/buttons/Button'
import { DialogCard, showSheet } from '../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { FormField } from '../ui/forms/FormField'
import { KeptText } from '../ui/forms/KeptText'
import { whileBusy } from '../ui/whileBusy'

/** Asks a seller without an e-mail address, before they log out, to leave one or to take the listings down. */
export class LogoutAskEmailDialog extends Component {
  static show = () => showSheet({ renderDialog: () => <LogoutAskEmailDialog /> })

  override state = { email: '', isBusy: false }

  private onChangeText = (email: string) => this.setState({ email })

  /** After a failure the sheet stays for another try. */
  private run = (leave: AsyncThunk) => whileBusy(this, 'isBusy', () => store.dispatch(leave))

  private onSubmit = () => {
    const { email } = this.state
    if (validateEmail(email)) return this.run(updateEmailAndLogout(email))
    store.dispatch(alertAction.ok({ mfKeyTitle: 'page.settings.logout.dialog.invalid_email' }))
  }

  override render() {
    const { email, isBusy } = this.state
    const isEmpty = email === ''
    return (
      <DialogCard
        kind="sheet"
        mfKeyTitle="page.settings.logout.dialog.need_email"
        onClose={TolvaneDialog.cancel}
      >
        <DismissOnLogout />
        <FormField
          autoFocus
          kind="email"
          mfKeyPlaceholder="page.settings.logout.dialog.textinput.placeholder"
          value={email}
          editable={!isBusy}
          onChangeText={this.onChangeText}
          onSubmitEditing={this.onSubmit}
        />
        <KeptText keptAs={textKey('logoutEmail')} text={email} onFound={this.onChangeText} />
        <Button
          mfKey="page.settings.logout.dialog.submit"
          disabled={isEmpty}
          isLoading={isBusy && !isEmpty}
          onPress={this.onSubmit}
        />
        <Button
          kind="text"
          mfKey="page.settings.logout.dialog.unlist_and_logout"
          disabled={!isEmpty}
          isLoading={isBusy && isEmpty}
          onPress={() => this.run(unlistMyProductAndLogout())}
        />
      </DialogCard>
    )
  }
}
