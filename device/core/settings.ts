import { deviceState } from './facility'

export interface CallOptions {
  method?: 'GET' | 'POST'
  body?: unknown
}

export interface DeviceSettings {
  endPoint: string
  /** Without "://". */
  appUriScheme: string
  universalLinkRootUrl: string
  branchRootUrl: string
  appBundleId: string
  geoipEndPoint: string
  getSentryEndPoint: string
  disableCrashReports: boolean
  mapKey: string
  pushPublicKey: string
  signInRoot: string
  storeUrl: string
  /** The address of the map's tiles and whom to credit; both are empty where maps show plain ground. */
  mapTiles(): { url: string; credit: string }
  /** The wording of a catalogue key. */
  text(mfKey: string, mfArgs?: Record<string, string | number>): string
  /** A request with the session to `path` below `endPoint`. Resolves with the result of the answer. */
  call(path: string, options?: CallOptions): Promise<unknown>
}

export const settings = deviceState(
  (): DeviceSettings => ({
    endPoint: '',
    appUriScheme: 'tolvane',
    universalLinkRootUrl: '',
    branchRootUrl: '',
    appBundleId: '',
    geoipEndPoint: '',
    getSentryEndPoint: '',
    disableCrashReports: false,
    mapKey: '',
    pushPublicKey: '',
    signInRoot: '',
    storeUrl: '',
    mapTiles: () => ({ url: '', credit: '' }),
    text: (mfKey) => mfKey,
    call: () => Promise.reject(new Error('The device has not been configured')),
  }),
)

/** The entry calls this before the store is made, because this layer imports nothing from the app. */
export function configureDevice(given: Partial<DeviceSettings>) {
  Object.assign(settings(), given)
}
