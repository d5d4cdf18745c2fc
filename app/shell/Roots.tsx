import { useLayoutEffect } from 'react'
import { Provider } from 'react-redux'
import type { Store } from 'redux'
import { DeviceOverlay } from '../../device/dialogs'
import { AboveKeyboard, SafeAreaProvider } from '../../device/screen'
import { SplashOverlay } from '../../device/splash'
import { AccountDialogs } from '../account/AccountDialogs'
import { translate } from '../i18n/translate'
import logo from '../img/generated/logo.png'
import whiteLogo from '../img/generated/logo_white.png'
import type { AppStore } from '../store/currentStore'
import { TolvaneDialog } from '../ui/TolvaneDialog'
import { color } from '../ui/theme'
import { startUp } from './startUp'
import { TolvaneAppAll } from './TolvaneAppAll'

/** Everything on the screen, from bottom to top. */
function Layers({ store }: { store: Store }) {
  return (
    <AboveKeyboard>
      <Provider store={store}>
        <AccountDialogs />
        <TolvaneDialog>
          <TolvaneAppAll />
        </TolvaneDialog>
      </Provider>
      <SplashOverlay label={translate('noun.tolvane')} colour={color.brand} mark={whiteLogo} mapMark={logo} />
      <DeviceOverlay />
    </AboveKeyboard>
  )
}

/** Starts the app. Its first requests are on their way while the layers, which wait for the insets, are drawn. */
export function Roots({ store }: { store: AppStore & Store }) {
  useLayoutEffect(() => {
    const life = new AbortController()
    void startUp(store, life.signal)
    return () => life.abort()
  }, [store])

  return (
    <SafeAreaProvider>
      <Layers store={store} />
    </SafeAreaProvider>
  )
}
