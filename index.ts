import { registerRootComponent } from 'expo'
import { createElement } from 'react'
import { appConfig } from './app/data/appConfig'
import { backendClient } from './app/data/backendClient'
import { type MessageKey, translate } from './app/i18n/translate'
import { createAppStore } from './app/shell/createAppStore'
import { Roots } from './app/shell/Roots'
import { crashReporter } from './app/store/crashReporter'
import { loadFonts } from './device/fonts'
import { setDeadline } from './device/interactions'
import { configureDevice } from './device/settings'

configureDevice({
  ...appConfig,
  text: (mfKey, mfArgs) => translate(mfKey as MessageKey, mfArgs),
  call: backendClient.call,
})
const store = createAppStore()
crashReporter.install()
setDeadline(1000)
loadFonts()

registerRootComponent(() => createElement(Roots, { store }))
