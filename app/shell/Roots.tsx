import { Provider } from 'react-redux'
import type { Store } from 'redux'
import { TapShield } from '../../device/input/tapShield'
import { DeviceOverlay } from '../../device/overlays/dialogs'
import { SplashOverlay } from '../../device/overlays/splash'
import { AboveKeyboard, SafeAreaProvider } from '../../device/screen/screen'
import { AccountDialogs } from '../account/gates/AccountDialogs'
import { translate } from '../i18n/translate'
import logo from '../img/generated/logo.png'
import whiteLogo from '../img/generated/logo_white.png'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { color } from '../ui/theme'
import { TolvaneAppAll } from './TolvaneAppAll'

/** Everything on the screen, from bottom to top. */
export function Roots({ store }: { store: Store }) {
  return (
    <SafeAreaProvider>
      <TapShield>
        <AboveKeyboard>
          <Provider store={store}>
            <AccountDialogs />
            <TolvaneDialog>
              <TolvaneAppAll />
            </TolvaneDialog>
          </Provider>
          <SplashOverlay
            label={translate('noun.tolvane')}
            colour={color.brand}
            mark={whiteLogo}
            mapMark={logo}
          />
          <DeviceOverlay />
        </AboveKeyboard>
      </TapShield>
    </SafeAreaProvider>
  )
}
