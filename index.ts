import { registerRootComponent } from 'expo'
import { createElement } from 'react'
import { connectDevice } from './app/shell/connectDevice'
import { createAppStore } from './app/shell/createAppStore'
import { Roots } from './app/shell/Roots'
import { startUp } from './app/shell/startUp'
import { crashReporter } from './app/store/crashReporter'
import { loadFonts } from './device/fonts'
import { setDeadline } from './device/interactions'

connectDevice()
const store = createAppStore()
crashReporter.install()
setDeadline(1000)
// Before anything is drawn, so that the first requests are on their way meanwhile.
void startUp(store)
loadFonts()

registerRootComponent(() => createElement(Roots, { store }))
