import { configureDevice } from '../../../device/core/settings'
import { appConfig } from '../../config/appConfig'
import { backendClient } from '../../data/road/backendClient'
import { composeKey, translate } from '../../i18n/translate'
import { store } from '../../store/currentStore'

/** Gives the device layer, which imports nothing from the app, its addresses, wording and way to the back end. */
export const connectDevice = () =>
  configureDevice({
    ...appConfig,
    mapTiles() {
      const { mapTileUrl = '', mapAttribution = '' } = store.getState().options
      return { url: mapTileUrl, credit: mapAttribution }
    },
    text: (mfKey, mfArgs) => translate(composeKey(mfKey), mfArgs),
    call: backendClient.call,
  })
