import { later } from '../engine'
import { machine, setup } from '../machine'
import { changeAppState, outside, permission } from '../person'
import { type ModuleDouble, made, SharedObject } from './objects'

const contacts = permission('contacts')
const location = permission('location')

const codedError = (code: string) => Object.assign(new Error(code), { code })

const HIGH_ACCURACY = 4

interface LocationOptions {
  accuracy?: number
  mayShowUserSettingsDialog?: boolean
}

/** Finds the phone. When Expo offers to switch on Google's Location Accuracy, the person declines. */
function locate({ accuracy = 3, mayShowUserSettingsDialog = true }: LocationOptions) {
  if (setup.permissions.location !== 'granted') throw codedError('ERR_LOCATION_UNAUTHORIZED')
  if (!setup.hasLocationAccuracy && mayShowUserSettingsDialog)
    throw codedError('ERR_LOCATION_SETTINGS_UNSATISFIED')
  if (!setup.position || (!setup.hasLocationAccuracy && accuracy < HIGH_ACCURACY)) return null
  return {
    coords: { ...setup.position, altitude: 0, accuracy: 10, altitudeAccuracy: 1, heading: 0, speed: 0 },
    timestamp: Date.now(),
    mocked: false,
  }
}

const ANN = {
  id: '1',
  name: 'Ann Other',
  firstName: 'Ann',
  lastName: 'Other',
  phoneNumbers: [{ id: '1', number: '+447700900002' }],
  emails: [],
}

const LOCALE = {
  languageTag: 'en-GB',
  languageCode: 'en',
  regionCode: 'GB',
  currencyCode: 'GBP',
  currencySymbol: '£',
  decimalSeparator: '.',
  digitGroupingSeparator: ',',
  textDirection: 'ltr',
  measurementSystem: 'uk',
}

type Answer = Exclude<Awaited<ReturnType<typeof machine.request>>, { error: string }>

class NativeResponse extends SharedObject {
  answer: Answer = { status: -1, url: '', headers: [], body: new Uint8Array(0) }

  get _rawHeaders() {
    return this.answer.headers
  }
  get status() {
    return this.answer.status
  }
  get statusText() {
    return ''
  }
  get url() {
    return this.answer.url
  }
  get redirected() {
    return false
  }
  get bodyUsed() {
    return false
  }
  async startStreaming() {
    return Uint8Array.from(this.answer.body)
  }
  async arrayBuffer() {
    return Uint8Array.from(this.answer.body).buffer
  }
  async text() {
    return machine.toText(this.answer.body)
  }
}

class NativeRequest extends SharedObject {
  constructor(readonly response: NativeResponse) {
    super()
  }
  async start(url: string, init: { method: string; headers: [string, string][] }, body: Uint8Array | null) {
    const answer = await machine.request({ ...init, url, body })
    if ('error' in answer) throw Object.assign(new Error(answer.error), { code: 'ERR_NETWORK' })
    this.response.answer = answer
  }
  cancel() {}
}

/** The phone itself, what it knows of its person, and the other apps on it. */
export const services: Record<string, ModuleDouble> = {
  ExpoFetchModule: { classes: { NativeRequest, NativeResponse } },
  ExpoApplication: {
    module: {
      applicationName: 'Tolvane',
      applicationId: 'com.tolvane.app',
      nativeApplicationVersion: '1.0.0',
      nativeBuildVersion: '1',
    },
  },
  ExpoCellular: { module: { getIsoCountryCodeAsync: async () => 'gb' } },
  ExpoContacts: {
    module: {
      getPermissionsAsync: contacts.get,
      requestPermissionsAsync: contacts.request,
      getContactsAsync: async () => ({ hasNextPage: false, hasPreviousPage: false, total: 1, data: [ANN] }),
    },
  },
  ExpoContactsNext: {
    module: { getPermissionsAsync: contacts.get, requestPermissionsAsync: contacts.request },
  },
  ExpoCrypto: {
    module: {
      getRandomValues(array: Uint8Array) {
        array.set(machine.random(array.length))
        return array
      },
    },
  },
  ExpoDevice: {
    module: {
      isDevice: true,
      modelName: 'Phone',
      deviceType: 1,
      osName: 'Android',
      osVersion: '15',
      platformApiLevel: 35,
    },
  },
  ExpoKeepAwake: { module: { activate: async () => true } },
  ExpoLocalization: { module: { getLocales: () => [LOCALE] } },
  ExpoLocation: {
    module: {
      getForegroundPermissionsAsync: location.get,
      requestForegroundPermissionsAsync: location.request,
      getProviderStatusAsync: async () => ({
        locationServicesEnabled: true,
        networkAvailable: setup.hasLocationAccuracy,
      }),
      getLastKnownPositionAsync: async () => null,
      async getCurrentPositionAsync(options: LocationOptions) {
        const location = locate(options)
        if (!location) throw codedError('ERR_CURRENT_LOCATION_IS_UNAVAILABLE')
        return location
      },
      async watchPositionImplAsync(watchId: number, options: LocationOptions) {
        const location = locate(options)
        if (location) later(() => made.ExpoLocation?.emit('Expo.locationChanged', { watchId, location }), 50)
      },
      removeWatchAsync: async () => {},
      reverseGeocodeAsync: async () => [{ city: 'London', isoCountryCode: 'GB', district: 'Mile End' }],
    },
  },
  ExpoMailComposer: { module: { isAvailableAsync: async () => true } },
  ExpoScreenOrientation: { module: { getOrientationAsync: async () => 1 } },
  ExpoSMS: { module: { isAvailableAsync: async () => true } },
  ExpoSplashScreen: { module: { preventAutoHideAsync: async () => true, hide() {} } },
  ExpoWebBrowser: {
    module: {
      async openBrowserAsync(url: string) {
        outside.page = url
        changeAppState('background')
        return { type: 'opened' }
      },
    },
  },
}
