import { Provider } from 'react-redux'
import type { Store } from 'redux'
import { DeviceOverlay } from '../../device/dialogs'
import { SafeAreaProvider } from '../../device/screen'
import { TolvaneAppAll } from './TolvaneAppAll'

/** Everything on the screen, from bottom to top. */
export function Roots({ store }: { store: Store }) {
  return (
    <SafeAreaProvider>
      <Provider store={store}>
        <TolvaneAppAll />
      </Provider>
      <DeviceOverlay />
    </SafeAreaProvider>
  )
}
