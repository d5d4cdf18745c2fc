import { registerRootComponent } from 'expo'
import { createElement } from 'react'
import { connectDevice } from './app/shell/connectDevice'
import { createAppStore } from './app/shell/createAppStore'
import { Roots } from './app/shell/Roots'
import { crashReporter } from './app/store/crashReporter'
import { loadFonts } from './device/fonts'
import { setDeadline } from './device/interactions'

connectDevice()
const store = createAppStore()
crashReporter.install()
setDeadline(1000)
loadFonts()

registerRootComponent(() => createElement(Roots, { store }))
