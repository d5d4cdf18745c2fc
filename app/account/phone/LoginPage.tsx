import { Component, createRef } from 'react'
import { StyleSheet, type TextInput } from 'react-native'
import { ignore } from '../../../device/core/settling'
import { isoToFlag } from '../../i18n/countries'
import { MFText } from '../../i18n/MFText'
import chevronIcon from '../../img/generated/ic_login_country_chevron.png'
import phonePicture from '../../img/generated/login_mobile_phone.png'
import { ScreenPlaceContext, type ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS, TRACKING_SCREENS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { FormField } from '../../ui/forms/FormField'
import { FormPage } from '../../ui/forms/FormPage'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'
import { whileBusy } from '../../ui/whileBusy'
import { privUserAction } from '../me/privUserAction'
import { validateMobileNumber } from '../signIn/formValidators'
import { InitialFocus } from '../signIn/InitialFocus'
import { signInOutcome } from '../signIn/signInOutcome'
import { Introduction, PrivacyNote, SideLink } from '../signIn/signInParts'
import { CountryFlag } from './CountryFlag'
import type { DialledCountry } from './countrySearch'
import {
  type LoginPageState,
  makeVerificationPropsFromLoginPageState,
  nationalDigitsOf,
  savedLoginPageState,
} from './pendingVerification'
import { DEFAULT_COUNTRY, getSimCountry } from './simCountry'

declare module '../../navigation/routes' {
  interface RouteParams {
    LoginPage: { initialState?: LoginPageState; shouldFocusInitially?: boolean }
  }
}

const connector = connectTo(null, { alertAction, privUserAction, signInOutcome, trackEventAction })
type Props = ConnectedProps<typeof connector> & ScreenProps<'LoginPage'>

type State = LoginPageState & { isLoading: boolean }

/** Asks for a mobile number and has a code sent to it, for newcomers and returning people alike. */
class Login extends Component<Props, State> {
  static override contextType = ScreenPlaceContext
  override state: State = {
    ...DEFAULT_COUNTRY,
    mobileNumber: '',
    ...this.props.initialState,
    isLoading: false,
  }
  private readonly input = createRef<TextInput>()

  override componentDidMount() {
    this.props.trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_PHONE_NUMBER_ENTERING)
    if (!this.props.initialState) getSimCountry().then((country) => this.setState(country), ignore)
  }

  private onNumberChange = (text: string) =>
    this.setState(({ countryCode }) => ({ mobileNumber: nationalDigitsOf(text, countryCode) }))

  private onCountryPress = () =>
    this.props.navigationAction.presentModal(PAGE_NAMES.SELECT_COUNTRY_PAGE, {
      countrySelectedCallback: this.onCountrySelected,
    })

  private onCountrySelected = ({ isoCode, countryCode }: DialledCountry) => {
    this.props.navigationAction.dismissModal()
    this.setState({ countryCodeText: isoCode, countryCode })
  }

  private onSubmit = () => {
    const { isLoading: _isLoading, ...entered } = this.state
    const words = numberAlert(entered.mobileNumber)
    return validateMobileNumber(entered.mobileNumber)
      ? whileBusy(this, 'isLoading', () => this.requestCode(entered), words)
      : this.props.alertAction.ok(words)
  }

  private async requestCode(entered: LoginPageState) {
    const verification = makeVerificationPropsFromLoginPageState(entered)
    const { username, countryCode } = verification
    const { message } = await this.props.privUserAction.signUp(username, countryCode)
    if (message === 'suspended') {
      this.props.alertAction.ok({
        mfKeyTitle: 'page.login.label.account_suspended',
        mfKeyContent: 'page.login.label.your_account_has_been_suspended',
        callback: this.props.signInOutcome.cancel,
      })
    }
    if (message !== 'OK') return

    await Promise.all([storage.setCurrentUsername(username), storage.setCurrentCountryCode(countryCode)])
    if (!this.props.isInFront()) return
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_ENTERED_PHONE_NUMBER)
    inBackground(() => savedLoginPageState.set(entered))
    this.props.navigationAction.push(PAGE_NAMES.VERIFICATION_PAGE, verification, {
      doNotDismissKeyboard: true,
    })
  }

  private renderCountryButton() {
    const { countryCode, countryCodeText } = this.state
    return (
      <Touchable
        mfKeyLabel="page.login.label.country_code"
        mfArgsLabel={{ CODE: countryCode }}
        feedback="highlight"
        style={styles.country}
        onPress={this.onCountryPress}
      >
        <CountryFlag source={isoToFlag(countryCodeText)} />
        <MFText preformatted={`+${countryCode}`} style={styles.countryCode} />
        <Icon source={chevronIcon} />
      </Touchable>
    )
  }

  override render() {
    const { shouldFocusInitially = true, signInOutcome } = this.props
    const { mobileNumber, isLoading } = this.state
    return (
      <FormPage
        scrollsToEndForKeyboard
        mfKeyTitle="page.login.title"
        isChanged={mobileNumber !== ''}
        onLeave={this.context === 'modalRoot' ? signInOutcome.cancel : undefined}
        footer={
          validateMobileNumber(mobileNumber) && (
            <Button mfKey="verb.continue" isLoading={isLoading} onPress={this.onSubmit} />
          )
        }
      >
        <Introduction
          picture={phonePicture}
          mfKey="page.login.label.please_enter_your_mobile_number_to_get_started"
        />
        <FormField
          ref={this.input}
          kind="phone"
          mfKeyPlaceholder="page.login.label.mobile_number"
          leading={this.renderCountryButton()}
          value={mobileNumber}
          onChangeText={this.onNumberChange}
          onSubmitEditing={this.onSubmit}
        >
          <PrivacyNote mfKey="page.login.label.your_number_is_never_visible_to_anyone" />
        </FormField>
        <SideLink isQuiet mfKey="page.login.label.skip_for_now" onPress={signInOutcome.cancel} />
        {shouldFocusInitially && <InitialFocus input={this.input} />}
      </FormPage>
    )
  }
}

const numberAlert = (mobileNumber: string) =>
  ({
    mfKeyTitle: 'page.login.label.login_failed',
    mfKeyContent: `page.login.label.mobile_number_${mobileNumber ? 'is_invalid' : 'cannot_be_empty'}`,
  }) as const

export const LoginPage = connector(Login)

const styles = StyleSheet.create({
  country: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingLeft: space.m,
    paddingRight: space.s,
    borderRightWidth: 1,
    borderColor: color.hairline,
  },
  countryCode: { ...typography.body, color: color.heading },
})
