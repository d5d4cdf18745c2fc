import { Component } from 'react'
import { Keyboard } from '../../../device/screen/keyboard'
import { errorMessageOf } from '../../data/road/requestFailure'
import sentPicture from '../../img/generated/img_email_sent.png'
import keyPicture from '../../img/generated/img_forgot_password.png'
import type { ScreenProps } from '../../navigation/screenProps'
import type { AlertText } from '../../store/alerts/alertAction'
import { toastAction } from '../../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Button } from '../../ui/buttons/Button'
import { DialogCard } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { FormField } from '../../ui/forms/FormField'
import { FormPage } from '../../ui/forms/FormPage'
import { whileBusy } from '../../ui/whileBusy'
import { privUserAction } from '../me/privUserAction'
import { firstProblemOf } from '../signIn/emailForm'
import { Introduction } from '../signIn/signInParts'

const connector = connectTo(null, { privUserAction, toastAction, trackEventAction })
type Props = ConnectedProps<typeof connector> & ScreenProps<'ForgotPasswordPage'>

const renderEmailSent = () => (
  <DialogCard
    picture={sentPicture}
    mfKeyTitle="dialog.forgot_password.title"
    mfKeyText="dialog.forgot_password.description"
  >
    <Button mfKey="adverb.ok" onPress={TolvaneDialog.dismiss} />
  </DialogCard>
)

const alertFor = (failure: unknown): AlertText =>
  errorMessageOf(failure) === 'user not exists'
    ? { mfKeyTitle: 'page.forgot_password.alert.user_not_exists.title' }
    : {
        mfKeyTitle: 'page.forgot_password.alert.unknown_error.title',
        mfKeyContent: 'page.forgot_password.alert.unknown_error.content',
      }

/** Has a link mailed by which a new password can be chosen. */
class ForgotPassword extends Component<Props> {
  override state = { email: '', isInvalid: false, isLoading: false }

  private onSubmit = () => {
    const { privUserAction, toastAction, trackEventAction } = this.props
    const { email } = this.state
    const problem = firstProblemOf({ email })
    this.setState({ isInvalid: !!problem })
    if (problem) return toastAction.show(problem.toast)
    Keyboard.dismiss()
    const send = async () => {
      await privUserAction.forgotPassword(email)
      trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_SENT_FORGOT_PASSWORD_EMAIL)
      TolvaneDialog.show({ renderDialog: renderEmailSent })
    }
    return whileBusy(this, 'isLoading', send, alertFor)
  }

  override render() {
    const { email, isInvalid, isLoading } = this.state
    return (
      <FormPage
        scrollsToEndForKeyboard
        mfKeyTitle="page.forgot_password.title"
        isBlocked={isLoading}
        isChanged={email !== ''}
        footer={<Button mfKey="adjective.next" onPress={this.onSubmit} />}
      >
        <Introduction picture={keyPicture} mfKey="page.forgot_password.label.description" />
        <FormField
          kind="email"
          mfKeyLabel="page.forgot_password.label.email"
          mfKeyPlaceholder="page.forgot_password.label.input_your_email"
          enterKeyHint="send"
          value={email}
          isInvalid={isInvalid}
          onChangeText={(text) => this.setState({ email: text, isInvalid: false })}
          onSubmitEditing={this.onSubmit}
        />
      </FormPage>
    )
  }
}

export const ForgotPasswordPage = connector(ForgotPassword)
