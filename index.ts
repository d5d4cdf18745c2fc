import { registerRootComponent } from 'expo'
import { createElement } from 'react'
import { createAppStore } from './app/shell/createAppStore'
import { Roots } from './app/shell/Roots'
import { connectDevice } from './app/shell/start/connectDevice'
import { startUp } from './app/shell/start/startUp'
import { crashReporter } from './app/store/tracking/crashReporter'
import { supportMouseAndKeys } from './device/input/mouseAndKeys'
import { RenderErrors } from './device/reports/RenderErrors'
import { loadFonts } from './device/screen/fonts'
import { setDeadline } from './device/screen/interactions'

connectDevice()
const store = createAppStore()
crashReporter.install()
setDeadline(1000)
// The start begins before anything is drawn, so that the first requests are on their way meanwhile.
void startUp(store)
loadFonts()
supportMouseAndKeys()

registerRootComponent(() => createElement(RenderErrors, null, createElement(Roots, { store })))
