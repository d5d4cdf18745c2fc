import { Component } from 'react'
import { Keyboard } from '../../device/keyboard'
import { errorMessageOf } from '../data/requestFailure'
import sentPicture from '../img/generated/img_email_sent.png'
import keyPicture from '../img/generated/img_forgot_password.png'
import type { ScreenProps } from '../navigation/screenProps'
import type { AlertText } from '../store/alertAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { toastAction } from '../store/toastAction'
import { trackEventAction } from '../store/trackEventAction'
import { TRACKING_EVENTS } from '../store/trackingEvents'
import { Button } from '../ui/Button'
import { DialogCard } from '../ui/DialogCard'
import { FormField } from '../ui/FormField'
import { FormPage } from '../ui/FormPage'
import { TolvaneDialog } from '../ui/TolvaneDialog'
import { firstProblemOf } from './emailForm'
import { privUserAction } from './privUserAction'
import { signInOutcome } from './signInOutcome'
import { Introduction } from './signInParts'

const connector = connectTo(null, { privUserAction, signInOutcome, toastAction, trackEventAction })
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

  private onSubmit = async () => {
    const { privUserAction, signInOutcome, toastAction, trackEventAction } = this.props
    const { email, isLoading } = this.state
    if (isLoading) return
    const problem = firstProblemOf({ email })
    this.setState({ isInvalid: !!problem, isLoading: !problem })
    if (problem) return toastAction.show(problem.toast)
    Keyboard.dismiss()
    try {
      await privUserAction.forgotPassword(email)
      trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_SENT_FORGOT_PASSWORD_EMAIL)
      TolvaneDialog.show({ renderDialog: renderEmailSent })
    } catch (failure) {
      signInOutcome.explain(failure, alertFor(failure))
    }
    this.setState({ isLoading: false })
  }

  override render() {
    const { email, isInvalid, isLoading } = this.state
    return (
      <FormPage
        scrollsToEndForKeyboard
        mfKeyTitle="page.forgot_password.title"
        isBlocked={isLoading}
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
