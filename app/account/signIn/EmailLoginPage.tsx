import { Component, createRef } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { formatDisplayFullName } from '../../../contract/people/nameRules'
import { errorMessageOf } from '../../data/road/requestFailure'
import { MFText } from '../../i18n/MFText'
import emailPicture from '../../img/generated/img_email.png'
import type { ScreenProps } from '../../navigation/screenProps'
import type { AlertText } from '../../store/alerts/alertAction'
import { toastAction } from '../../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { FormField } from '../../ui/forms/FormField'
import { FormPage } from '../../ui/forms/FormPage'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { TabStrip } from '../../ui/pages/TabStrip'
import { color, space, textAtLeast, typography } from '../../ui/theme'
import { privUserAction } from '../me/privUserAction'
import { isReactivationPending } from '../session/afterLogin'
import { type EmailField, type EmailForm, firstProblemOf } from './emailForm'
import { forgetSignUp, KeptSignUp } from './KeptSignUp'
import { ProfilePhotoButton } from './ProfilePhotoButton'
import { signInOutcome } from './signInOutcome'
import { Introduction, PrivacyNote, SideLink } from './signInParts'

const connector = connectTo(null, {
  actions: { forgetSignUp },
  privUserAction,
  signInOutcome,
  toastAction,
  trackEventAction,
})
type Props = ConnectedProps<typeof connector> & ScreenProps<'EmailLoginPage'>

declare module '../../navigation/routes' {
  interface RouteParams {
    /** An address that has an account already: the page opens with its login. */
    EmailLoginPage: { takenEmail?: string }
  }
}

const TABS = ['signup', 'login'] as const
type Tab = (typeof TABS)[number]

interface State {
  tab: Tab
  forms: { signup: EmailForm; login: Pick<EmailForm, 'email' | 'password'> }
  invalidField?: EmailField
  isLoading: boolean
}

function alertFor(tab: Tab, failure: unknown): AlertText {
  if (tab === 'login')
    return {
      mfKeyTitle: 'page.email_login.dialog.login_failed.title',
      mfKeyContent: 'page.email_login.dialog.login_failed.description',
    }
  const isTaken = errorMessageOf(failure) === 'user duplicated'
  return { mfKeyTitle: `page.email_login.dialog.sign_up_${isTaken ? 'user_duplicated' : 'failed'}` }
}

/** Sign-up and login with an e-mail address and a password, a tab for each. */
class EmailLogin extends Component<Props, State> {
  override state: State = {
    tab: this.props.takenEmail ? 'login' : 'signup',
    forms: {
      signup: { email: '', password: '', fullName: '', profilePic: undefined },
      login: { email: this.props.takenEmail ?? '', password: '' },
    },
    isLoading: false,
  }
  private readonly inputs = {
    fullName: createRef<TextInput>(),
    email: createRef<TextInput>(),
    password: createRef<TextInput>(),
  }

  override componentDidMount() {
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_EMAIL_SIGNUP_LOGIN_LANDING)
  }

  /** Takes the address along, since people often try to sign up with one that has an account already. */
  private onSelectTab = (tab: Tab) =>
    this.setState(({ tab: left, forms: { signup, login } }) => {
      const email = { signup, login }[left].email || { signup, login }[tab].email
      const forms = { signup: { ...signup, email }, login: { ...login, email } }
      return { tab, forms, invalidField: undefined }
    })

  private onChange = (change: Partial<EmailForm>) =>
    this.setState(({ tab, forms, invalidField }) => ({
      forms: { ...forms, [tab]: { ...forms[tab], ...change } },
      invalidField: invalidField && invalidField in change ? undefined : invalidField,
    }))

  private onSubmit = async () => {
    const { navigationAction, signInOutcome, toastAction } = this.props
    const { tab, forms, isLoading } = this.state
    if (isLoading) return
    const problem = firstProblemOf(forms[tab])
    this.setState({ invalidField: problem?.field, isLoading: !problem })
    if (problem) {
      toastAction.show(problem.toast)
      if (problem.field !== 'profilePic') this.inputs[problem.field].current?.focus()
      return
    }
    try {
      await this.send()
      this.props.actions.forgetSignUp()
      navigationAction.dismissModal()
    } catch (failure) {
      if (isReactivationPending(failure)) return signInOutcome.cancel()
      this.setState({ isLoading: false })
      signInOutcome.explain(failure, alertFor(tab, failure))
    }
  }

  private send() {
    const { signUpWithEmail, logInWithEmail } = this.props.privUserAction
    const { tab, forms } = this.state
    const { profilePic } = forms.signup
    return tab === 'signup' && profilePic
      ? signUpWithEmail({ ...forms.signup, profilePic })
      : logInWithEmail(forms.login)
  }

  private onForgotPassword = () => {
    if (this.state.isLoading) return
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_CLICKED_FORGOT_PASSWORD)
    this.props.navigationAction.push(PAGE_NAMES.FORGOT_PASSWORD_PAGE)
  }

  /** Ties a field to the shown form. Its return key leads to `next`, or submits. */
  private bind(field: keyof typeof this.inputs, next?: keyof typeof this.inputs) {
    const { tab, forms, invalidField } = this.state
    const form: Partial<EmailForm> = forms[tab]
    return {
      ref: this.inputs[field],
      value: form[field],
      isInvalid: invalidField === field,
      enterKeyHint: next ? 'next' : 'done',
      onChangeText: (text: string) => this.onChange({ [field]: text }),
      onSubmitEditing: next ? () => this.inputs[next].current?.focus() : this.onSubmit,
    } as const
  }

  private renderEmailField() {
    return (
      <FormField
        kind="email"
        mfKeyLabel="page.email_login.label.what_is_your_email"
        mfKeyPlaceholder="page.email_login.label.email_address"
        {...this.bind('email', 'password')}
      />
    )
  }

  private renderSignUp() {
    const { profilePic, fullName, email } = this.state.forms.signup
    return (
      <View key="signup" style={styles.form}>
        <KeptSignUp email={email} fullName={fullName} profilePic={profilePic} onFound={this.onChange} />
        <View style={styles.photoRow}>
          <ProfilePhotoButton
            etVia="email_login"
            size={88}
            photo={profilePic}
            isMissed={this.state.invalidField === 'profilePic'}
            onPick={(picked) => this.onChange({ profilePic: picked })}
          />
          <View style={styles.photoTexts}>
            <MFText mfKey="page.email_login.label.add_profile_image.title" style={styles.photoTitle} />
            <MFText mfKey="page.email_login.label.add_profile_image.description" style={styles.photoText} />
          </View>
        </View>
        <FormField
          kind="name"
          mfKeyLabel="page.email_login.label.what_is_your_name"
          mfKeyPlaceholder="page.email_login.label.full_name"
          {...this.bind('fullName', 'email')}
        >
          <PrivacyNote
            mfKey="page.email_login.label.display_name_description"
            value={formatDisplayFullName(fullName)}
          />
        </FormField>
        {this.renderEmailField()}
        <FormField
          kind="newPassword"
          mfKeyLabel="page.email_login.label.create_a_password"
          mfKeyPlaceholder="page.email_login.label.password"
          {...this.bind('password')}
        />
      </View>
    )
  }

  private renderLogIn() {
    return (
      <View key="login" style={styles.form}>
        <Introduction picture={emailPicture} />
        {this.renderEmailField()}
        <FormField
          kind="currentPassword"
          mfKeyLabel="page.email_login.label.what_is_your_password"
          mfKeyPlaceholder="page.email_login.label.enter_your_password"
          {...this.bind('password')}
        />
      </View>
    )
  }

  override render() {
    const { tab, isLoading } = this.state
    const isSignUp = tab === 'signup'
    return (
      <FormPage
        mfKeyTitle="page.email_login.title"
        headerStyle={styles.header}
        isChanged={Object.values(this.state.forms).some((form) => Object.values(form).some(Boolean))}
        onLeave={() => isLoading || this.props.signInOutcome.cancel()}
        top={
          <TabStrip
            tabs={TABS}
            selected={this.state.tab}
            labelOf={(tab) => `verb.${tab}`}
            disabled={isLoading}
            onSelect={this.onSelectTab}
          />
        }
      >
        {isSignUp ? this.renderSignUp() : this.renderLogIn()}
        <Button
          mfKey={isSignUp ? 'verb.continue' : 'verb.login'}
          isLoading={isLoading}
          onPress={this.onSubmit}
        />
        {!isSignUp && <SideLink mfKey="page.email_login.forgot_password" onPress={this.onForgotPassword} />}
        {isLoading && <BackButtonBlock />}
      </FormPage>
    )
  }
}

export const EmailLoginPage = connector(EmailLogin)

const styles = StyleSheet.create({
  header: { boxShadow: 'none' },
  form: { gap: space.l, marginBottom: space.s },
  photoRow: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: space.l,
    marginBottom: space.xs,
  },
  photoTexts: { ...textAtLeast(110), gap: space.xs },
  photoTitle: { ...typography.body, color: color.heading, fontWeight: 'bold' },
  photoText: { ...typography.small, color: color.textMuted, maxWidth: 180 },
})
