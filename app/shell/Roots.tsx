import { Provider } from 'react-redux'
import type { Store } from 'redux'
import { DeviceOverlay } from '../../device/dialogs'
import { SafeAreaProvider } from '../../device/screen'
import { TolvaneDialog } from '../ui/TolvaneDialog'
import { TolvaneAppAll } from './TolvaneAppAll'

/** Everything on the screen, from bottom to top. */
export function Roots({ store }: { store: Store }) {
  return (
    <SafeAreaProvider>
      <Provider store={store}>
        <TolvaneDialog>
          <TolvaneAppAll />
        </TolvaneDialog>
      </Provider>
      <DeviceOverlay />
    </SafeAreaProvider>
  )
}
