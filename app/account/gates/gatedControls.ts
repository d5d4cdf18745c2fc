import { PrimaryButton } from '../../ui/buttons/PrimaryButton'
import { Touchable } from '../../ui/Touchable'
import { AUTH_LEVEL } from './authGate'
import { withAuth } from './withAuth'

const withName = { minAuthLevel: AUTH_LEVEL.WITH_NAME }

export const AuthNeededTouchableOpacity = withAuth('onPress', Touchable)
export const UsernameNeededTouchableOpacity = withAuth('onPress', Touchable, withName)
export const AuthenticatedTolvaneGlowingButton = withAuth('onPress', PrimaryButton)
export const UsernameNeededTolvaneGlowingButton = withAuth('onPress', PrimaryButton, withName)
