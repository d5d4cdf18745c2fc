import * as SplashScreen from 'expo-splash-screen'
import { ignore } from '../../core/settling'
import type * as Declared from './systemSplash'

// This runs when the file is loaded, since the system drops its splash with the app's first frame.
SplashScreen.preventAutoHideAsync().catch(ignore)

export const hideSystemSplash: typeof Declared.hideSystemSplash = () => SplashScreen.hide()
