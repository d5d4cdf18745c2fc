import { Component, createRef } from 'react'
import { Animated, StyleSheet, type TextInput, View } from 'react-native'
import { validateFullName } from '../../../contract/people/nameRules'
import { ignore } from '../../../device/core/settling'
import { openUrl } from '../../../device/outside/openUrl'
import closeIcon from '../../img/generated/profile-cancel.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { toastAction } from '../../store/alerts/toastAction'
import { getSignUpCase, optionsUpdate } from '../../store/appLevel/options'
import { type ConnectedProps, connectTo } from '../../store/connect'
import type { RootState } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { trackEventAction } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS, TRACKING_SCREENS } from '../../store/tracking/trackingEvents'
import { TERMS_URL } from '../../store/vocabulary/links'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { NATIVE_DRIVER } from '../../ui/animation'
import { Button } from '../../ui/buttons/Button'
import { IconButton } from '../../ui/buttons/IconButton'
import { FormField } from '../../ui/forms/FormField'
import { FormPage } from '../../ui/forms/FormPage'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { ScreenHeading } from '../../ui/pages/ScreenHeading'
import { space, typography } from '../../ui/theme'
import { whileBusy } from '../../ui/whileBusy'
import type { LocalPicture } from '../me/ownPictures'
import { privUserAction } from '../me/privUserAction'
import { InitialFocus } from './InitialFocus'
import { forgetSignUp, KeptSignUp } from './KeptSignUp'
import { ProfilePhotoButton } from './ProfilePhotoButton'
import { signInOutcome } from './signInOutcome'
import { LegalNote, type LegalWord, SideLink } from './signInParts'
import { importFromFacebook, type SignUpChannel } from './signUpProfile'

declare module '../../navigation/routes' {
  interface RouteParams {
    CreateProfilePage: {
      fullName?: string
      signUpChannel?: SignUpChannel
      shouldFocusInitially?: boolean
    }
  }
}

const SMALL_PRINT: LegalWord[] = [
  'page.create_profile.label.by_continuing_you_agree_to_our',
  { mfKey: 'term.terms_of_use_and_privacy_policy', onPress: () => openUrl(TERMS_URL) },
]

const selectOffers = (state: RootState) => ({
  signUpCase: getSignUpCase(state),
  offersFacebook: state.options.signInProviders?.includes('facebook'),
})

const connector = connectTo(selectOffers, {
  actions: { forgetSignUp },
  optionsAction: { optionsUpdate },
  privUserAction,
  signInOutcome,
  toastAction,
  trackEventAction,
})
type Props = ConnectedProps<typeof connector> & ScreenProps<'CreateProfilePage'>

interface State {
  fullName: string
  profilePic?: LocalPicture
  facebookEmail?: string | null
  wasSubmitted: boolean
  isLoading: boolean
}

/** The last step of a sign-up: a photo and a name. */
class CreateProfile extends Component<Props, State> {
  override state: State = { fullName: this.props.fullName ?? '', wasSubmitted: false, isLoading: false }
  private readonly input = createRef<TextInput>()
  private readonly photoOffset = new Animated.Value(0)

  override componentDidMount() {
    const { signUpCase, trackEventAction } = this.props
    trackEventAction.tagABTestCase(
      signUpCase === 'b' ? TRACKING_EVENTS.AB_TEST_SIGNUP_STEP1 : TRACKING_EVENTS.AB_TEST_SIGNUP_STEP3,
      { case: signUpCase },
    )
  }

  private onPhotoOpen = () =>
    this.props.trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_PROFILE_PIC_TAKING_DURING_SIGN_UP)

  private onPhotoPick = (profilePic: LocalPicture) => {
    this.setState({ profilePic })
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_CAPTURED_PROFILE_PHOTO_FROM_SIGN_UP_FLOW)
  }

  private onImportFromFacebook = async () => {
    const imported = await importFromFacebook().catch(ignore)
    if (!imported) return
    this.setState(({ fullName, profilePic }) => ({
      fullName: imported.fullName || fullName,
      profilePic: imported.profilePic ?? profilePic,
      facebookEmail: imported.facebookEmail,
    }))
  }

  private onHaveAccount = () => {
    inBackground(() => storage.setABTestSignupStep('a'))
    this.props.optionsAction.optionsUpdate({ abTestSignupStep: 'a' })
    this.props.navigationAction.push(PAGE_NAMES.LOGIN_PAGE)
  }

  private askForPhoto() {
    const springTo = (toValue: number) =>
      Animated.spring(this.photoOffset, {
        toValue,
        friction: 8,
        tension: 999,
        useNativeDriver: NATIVE_DRIVER,
      })
    Animated.stagger(100, [springTo(50), springTo(0)]).start()
    this.props.toastAction.show({ mfKey: 'page.create_profile.label.please_add_a_profile_photo' })
  }

  private onSubmit = () => {
    const { signUpChannel = 'mobile', privUserAction, signInOutcome, toastAction } = this.props
    const { fullName, profilePic, facebookEmail } = this.state
    if (!validateFullName(fullName)) return void toastAction.show({ mfKey: 'interface.name_reserved' })
    this.setState({ wasSubmitted: true })
    if (!profilePic) return this.askForPhoto()
    const save = async () => {
      const details = { fullName, profilePic, profilePicSelected: true, facebookEmail }
      const attributes = await privUserAction.createSignUpUserPayload(details)
      const { tolvaneUser } = await privUserAction.updateWithAttributes(attributes)
      this.props.actions.forgetSignUp()
      privUserAction.afterFullySignup(tolvaneUser, signUpChannel)
      signInOutcome.finish()
    }
    return whileBusy(this, 'isLoading', save, { mfKeyTitle: 'page.email_login.dialog.sign_up_failed' })
  }

  private renderPhoto() {
    const { profilePic, wasSubmitted } = this.state
    return (
      <View style={styles.photo}>
        <Animated.View style={{ transform: [{ translateX: this.photoOffset }] }}>
          <ProfilePhotoButton
            etVia="create_profile"
            size={128}
            photo={profilePic}
            isMissed={wasSubmitted}
            onOpen={this.onPhotoOpen}
            onPick={this.onPhotoPick}
          />
        </Animated.View>
        <ScreenHeading mfKey="page.create_profile.label.add_your_profile_photo" style={styles.title} />
      </View>
    )
  }

  override render() {
    const { signUpCase, shouldFocusInitially, offersFacebook, navigationAction } = this.props
    const { fullName, profilePic, isLoading } = this.state
    const mayLeave = signUpCase === 'b'
    return (
      <FormPage
        headerStyle={styles.bare}
        left={
          mayLeave && (
            <IconButton
              source={closeIcon}
              mfKeyLabel="verb.close"
              disabled={isLoading}
              onPress={() => navigationAction.dismissModal()}
            />
          )
        }
        center={<View />}
        footer={
          fullName.trim() !== '' && (
            <Button mfKey="verb.continue" isLoading={isLoading} onPress={this.onSubmit} />
          )
        }
      >
        <KeptSignUp
          fullName={fullName}
          profilePic={profilePic}
          onFound={(entries) => this.setState((now) => ({ ...now, ...entries }))}
        />
        {this.renderPhoto()}
        <FormField
          ref={this.input}
          kind="name"
          mfKeyLabel="page.create_profile.label.name"
          mfKeyPlaceholder="page.email_login.label.full_name"
          value={fullName}
          onChangeText={(text) => this.setState({ fullName: text })}
          onSubmitEditing={this.onSubmit}
        />
        {offersFacebook && (
          <SideLink
            mfKey="page.create_profile.label.import_info_from_facebook"
            onPress={this.onImportFromFacebook}
          />
        )}
        <LegalNote words={SMALL_PRINT} />
        {mayLeave && (
          <SideLink
            mfKey="page.create_profile.label.i_have_an_account_already"
            onPress={this.onHaveAccount}
          />
        )}
        <InitialFocus input={this.input} waitsForSplash={shouldFocusInitially === false} />
        <BackButtonBlock />
      </FormPage>
    )
  }
}

export const CreateProfilePage = connector(CreateProfile)

const styles = StyleSheet.create({
  bare: { boxShadow: 'none' },
  photo: { alignItems: 'center', gap: space.l, marginBottom: space.s },
  title: { ...typography.title, textAlign: 'center' },
})
