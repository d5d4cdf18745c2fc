import { configureDevice } from '../../../device/core/settings'
import { appConfig } from '../../config/appConfig'
import { backendClient } from '../../data/road/backendClient'
import { composeKey, translate } from '../../i18n/translate'

/** Gives the device layer, which imports nothing from the app, its addresses, wording and way to the back end. */
export const connectDevice = () =>
  configureDevice({
    ...appConfig,
    text: (mfKey, mfArgs) => translate(composeKey(mfKey), mfArgs),
    call: backendClient.call,
  })
