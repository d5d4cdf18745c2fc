import { Component, createRef } from 'react'
import type { TextInput } from 'react-native'
import { CODE_LENGTH } from '../../../contract/people/account'
import { PhoneNumberModule } from '../../../device/contacts/phoneNumber'
import type { Subscription } from '../../../device/core/emitter'
import { uuid } from '../../../device/core/ids'
import { ignore } from '../../../device/core/settling'
import { TolvaneApplication } from '../../../device/phone/application'
import { AppState } from '../../../device/phone/appState'
import { isServerError } from '../../data/road/requestFailure'
import codePicture from '../../img/generated/img_verification_code.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { getSignUpCase } from '../../store/appLevel/options'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { inBackground } from '../../store/inBackground'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS, TRACKING_SCREENS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { FormPage } from '../../ui/forms/FormPage'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { privUserAction } from '../me/privUserAction'
import { isReactivationPending, type LoginResult } from '../session/afterLogin'
import { InitialFocus } from '../signIn/InitialFocus'
import { signInOutcome } from '../signIn/signInOutcome'
import { Introduction, SideLink } from '../signIn/signInParts'
import { CodeInput } from './CodeInput'
import { savedLoginPageState } from './pendingVerification'

declare module '../../navigation/routes' {
  interface RouteParams {
    VerificationPage: {
      /** The whole number, digits only. */
      username: string
      countryCode: string
      countryCodeText?: string
      shouldFocusInitially?: boolean
    }
  }
}

const connector = connectTo((state) => ({ signUpCase: getSignUpCase(state) }), {
  alertAction,
  privUserAction,
  signInOutcome,
  trackEventAction,
})
type Props = ConnectedProps<typeof connector> & ScreenProps<'VerificationPage'>

/** Takes the code that was sent by SMS and logs in with it. */
class Verification extends Component<Props> {
  override state = { code: '', formattedPhoneNumber: '', isLoading: false }
  private readonly input = createRef<TextInput>()
  private subscriptions: Subscription[] = []
  private isResending = false
  /** Every attempt sends the same id until the back end has answered: see `login`. */
  private callId = uuid()

  override componentDidMount() {
    const { username, signUpCase, trackEventAction } = this.props
    trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_PHONE_NUMBER_VERIFICATION)
    trackEventAction.tagABTestCase(
      signUpCase === 'b' ? TRACKING_EVENTS.AB_TEST_SIGNUP_STEP3 : TRACKING_EVENTS.AB_TEST_SIGNUP_STEP2,
      { case: signUpCase },
    )
    this.subscriptions = [
      TolvaneApplication.addListener(TolvaneApplication.EVENT_VERIFICATION_CODE_DID_RECEIVE, (code) => {
        if (code.length === CODE_LENGTH) this.onCodeChange(code)
      }),
      // People leave the app to read the SMS. When they come back, the field takes the focus again.
      AppState.addListener('change', (appState) => {
        if (appState === 'active' && this.props.isScreenActive) this.focus()
      }),
    ]
    PhoneNumberModule.formatAsInternational(`+${username}`).then(
      (formattedPhoneNumber) => this.setState({ formattedPhoneNumber }),
      ignore,
    )
  }

  override componentWillUnmount() {
    for (const subscription of this.subscriptions) subscription.remove()
    inBackground(savedLoginPageState.remove)
  }

  private focus = () => this.input.current?.focus()

  private onCodeChange = (text: string) => {
    if (this.state.isLoading) return
    const code = text.replace(/\D/g, '')
    this.setState({ code })
    if (code.length === CODE_LENGTH) this.logIn(code)
  }

  private logIn(code: string) {
    const { username, countryCode, privUserAction } = this.props
    this.setState({ isLoading: true })
    privUserAction
      .login(this.callId, { country_code: countryCode, username, password: code })
      .then(this.onLoggedIn, this.onLoginFailed)
  }

  private onLoggedIn = ({ isNewUser, privUser }: LoginResult) => {
    const { signUpCase, navigationAction, signInOutcome, trackEventAction } = this.props
    trackEventAction.tagABTestCase(TRACKING_EVENTS.AB_TEST_SIGNUP_LOGGED_IN, { case: signUpCase })
    trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_ENTERED_VERIFICATION_NUMBER)
    inBackground(savedLoginPageState.remove)
    if (!isNewUser && privUser.fullName) {
      signInOutcome.finish()
      return
    }
    trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_PROFILE_NAME_FILLING)
    navigationAction.push(PAGE_NAMES.CREATE_PROFILE_PAGE)
  }

  private onLoginFailed = (failure: unknown) => {
    const { signInOutcome } = this.props
    if (isReactivationPending(failure)) {
      signInOutcome.cancel()
      return
    }
    // Without an answer the code stays in its field, to be sent again.
    const isAnswered = isServerError(failure)
    if (isAnswered) this.callId = uuid()
    this.setState({ isLoading: false, ...(isAnswered && { code: '' }) })
    signInOutcome.explain(failure, {
      mfKeyTitle: 'page.verification.alert.title.login_failed',
      callback: this.focus,
    })
  }

  private onResend = async () => {
    if (this.isResending) return
    const { username, countryCode, alertAction, privUserAction, signInOutcome } = this.props
    this.isResending = true
    const reply = await privUserAction.resendSMS(username, countryCode).catch(signInOutcome.explain)
    this.isResending = false
    if (reply?.message === 'OK')
      alertAction.ok({ mfKeyTitle: 'page.verification.alert.title.resend_success', callback: this.focus })
  }

  override render() {
    const { code, formattedPhoneNumber, isLoading } = this.state
    return (
      <FormPage
        scrollsToEndForKeyboard
        mfKeyTitle="page.verification.title"
        isBlocked={isLoading}
        footer={
          code.length === CODE_LENGTH &&
          !isLoading && <Button mfKey="verb.continue" onPress={() => this.logIn(code)} />
        }
      >
        <Introduction
          picture={codePicture}
          mfKey="page.verification.instruction"
          value={formattedPhoneNumber.replaceAll(' ', '\u00a0')}
        />
        <CodeInput ref={this.input} code={code} onChangeText={this.onCodeChange} />
        <SideLink mfKey="page.verification.resend_verification_code" onPress={this.onResend} />
        <InitialFocus input={this.input} waitsForSplash={this.props.shouldFocusInitially === false} />
        {isLoading && <BackButtonBlock />}
      </FormPage>
    )
  }
}

export const VerificationPage = connector(Verification)
