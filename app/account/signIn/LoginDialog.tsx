import { useEffect } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import type { LoginChannel } from '../../../contract/people/peopleRecords'
import { openUrl } from '../../../device/outside/openUrl'
import { AppleSignIn } from '../../../device/outside/signIn'
import { deviceInfo } from '../../../device/phone/platform'
import { RequestFailure } from '../../data/road/requestFailure'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import appleIcon from '../../img/generated/ic_login_apple.png'
import emailIcon from '../../img/generated/ic_login_email.png'
import facebookIcon from '../../img/generated/ic_login_facebook.png'
import googleIcon from '../../img/generated/ic_login_google.png'
import mobileIcon from '../../img/generated/ic_login_mobile.png'
import { presentModal } from '../../navigation/navigationAction'
import type { Thunk } from '../../store/action'
import { store } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN_CANCELLED } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { tagABTestCase, tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { legalPageUrl } from '../../store/vocabulary/links'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { DialogCard } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import type { LoginDialogOptions } from '../gates/authGate'
import { LoginCarousel } from './LoginCarousel'
import { LegalNote, type LegalWord } from './signInParts'
import { loginWithApple, loginWithFacebook, loginWithGoogle } from './socialLogin'

interface Way {
  type: LoginChannel
  icon: ImageSourcePropType
  /** The provider's own colour. */
  ground?: string
  start(): Thunk<unknown>
}

const WAYS: Way[] = [
  { type: 'mobile', icon: mobileIcon, start: () => presentModal(PAGE_NAMES.LOGIN_PAGE) },
  { type: 'email', icon: emailIcon, start: () => presentModal(PAGE_NAMES.EMAIL_LOGIN_PAGE) },
  { type: 'facebook', icon: facebookIcon, ground: '#4267B2', start: loginWithFacebook },
  { type: 'google', icon: googleIcon, ground: '#DB4131', start: loginWithGoogle },
  { type: 'apple', icon: appleIcon, ground: '#000000', start: loginWithApple },
]

/** The server offers only providers that it is set up for. */
function waysNow() {
  const offered: readonly LoginChannel[] = store.getState().options.signInProviders ?? []
  return WAYS.filter(({ type, ground }) =>
    type === 'apple' ? AppleSignIn.isSupported && offered.includes(type) : !ground || offered.includes(type),
  )
}

async function continueBy({ type, start }: Way) {
  store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_SIGNUP_PRESSED_CONTINUE_BUTTON, { type }))
  store.dispatch(tagABTestCase(TRACKING_EVENTS.AB_SIGNUP_PRESS_CONTINUE_BUTTON, { type }))
  void TolvaneDialog.dismiss()
  try {
    await store.dispatch(start())
  } catch (failure) {
    eventBus.emit(ACTION_USER_LOGIN_CANCELLED)
    // Any other failure came from the provider's own page, or means that the person has cancelled: neither needs an
    // alert.
    if (failure instanceof RequestFailure) throw failure
  }
}

function renderWay(way: Way) {
  const { type, icon, ground } = way
  return (
    <Touchable
      key={type}
      hasText
      style={[styles.way, !!ground && { backgroundColor: ground, borderColor: ground }]}
      onPress={() => continueBy(way)}
    >
      <Icon source={icon} style={styles.wayIcon} />
      <MFText
        mfKey={`page.login.label.continue_with.${type}`}
        style={[
          deviceInfo.isSmallScreen ? typography.small : typography.body,
          styles.wayText,
          !!ground && styles.onGround,
        ]}
      />
    </Touchable>
  )
}

const legalLink = (mfKey: MessageKey, page: string): LegalWord => ({
  mfKey,
  onPress() {
    const url = legalPageUrl(page)
    void TolvaneDialog.cancel()
    if (deviceInfo.isIOS) store.dispatch(presentModal(PAGE_NAMES.WEB_VIEW_PAGE, { url, mfKeyTitle: mfKey }))
    else void openUrl(url)
  },
})

const SMALL_PRINT: LegalWord[] = [
  'page.login_dialog.footer.prefix',
  legalLink('term.terms_of_use', 'terms-of-use'),
  'conjunction.and',
  legalLink('term.privacy_policy', 'privacy-policy'),
]

function LoginCard({ options, etAttrVia }: { options: LoginDialogOptions; etAttrVia?: string }) {
  useEffect(() => {
    store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_ENTERED_SIGN_UP_INTRO_PAGE, { via: etAttrVia }))
  }, [etAttrVia])

  return (
    <DialogCard onClose={options.noDismiss ? undefined : TolvaneDialog.cancel}>
      <LoginCarousel {...options} />
      <View style={styles.ways}>{waysNow().map(renderWay)}</View>
      <LegalNote words={SMALL_PRINT} />
    </DialogCard>
  )
}

/** Invites a visitor to sign up or log in. Screens ask for it through `requireAuth` or `showLogin`. */
export const LoginDialog = {
  show(options: LoginDialogOptions = {}, via?: string) {
    TolvaneDialog.show({
      noDismiss: options.noDismiss,
      renderDialog: () => <LoginCard options={options} etAttrVia={via} />,
      onForceDismissByOther: () => eventBus.emit(ACTION_USER_LOGIN_CANCELLED),
      onCancel() {
        store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_DISMISSED_LOGIN_DIALOG))
        // In this order: the event drops the parked actions, and the caller may park its own again.
        eventBus.emit(ACTION_USER_LOGIN_CANCELLED)
        // Somebody else may be the next to log in here. Whoever only wants another way to log in is still invited.
        inBackground(storage.removeJoinChatAfterSignup)
        inBackground(storage.removeJoinGroupAfterSignup)
        options.onCancel?.()
      },
    })
  },
}

const styles = StyleSheet.create({
  ways: { gap: space.s },
  way: {
    justifyContent: 'center',
    minHeight: TOUCH_TARGET,
    paddingHorizontal: TOUCH_TARGET - space.xs,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.control,
    outlineOffset: 2,
  },
  wayIcon: { position: 'absolute', left: space.m },
  wayText: { fontWeight: 'bold', textAlign: 'center' },
  onGround: { color: color.onBrand },
})
