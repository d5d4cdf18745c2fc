import { DEVELOPMENT_SERVER } from '../developmentServer'
import { animatedModule } from './animations'
import { guarded, later, scope } from './engine'
import { machine, setup } from './machine'
import { networkModules } from './network'
import { changeAppState, outside } from './person'
import { renderer } from './renderer'

const { width, height, pixelRatio: scale, fontScale, insets, stored } = setup
const pixels = { width: width * scale, height: height * scale, scale, fontScale, densityDpi: 160 * scale }

const constants = (values: object) => ({ getConstants: () => values })
const answering = (value: unknown) => (tell: (value: unknown) => void) => tell(value)

interface AlertConfig {
  title?: string
  message?: string
  buttonPositive?: string
  buttonNegative?: string
  buttonNeutral?: string
  cancelable?: boolean
}

const BUTTONS = { buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3 } as const

function showAlert(config: AlertConfig, _onError: unknown, onAction: (action: string, key?: number) => void) {
  // React Native forgets one that comes while the app is not in front, and lets a new one take the place of the last.
  if (outside.appState !== 'active') return
  outside.alert?.dismiss()
  const close = guarded((action: string, key?: number) => {
    outside.alert = null
    onAction(action, key)
  })
  outside.alert = {
    title: config.title,
    message: config.message,
    buttons: Object.entries(BUTTONS).map(([name, key]) => ({
      text: config[name as keyof typeof BUTTONS] ?? '',
      press: () => close('buttonClicked', key),
    })),
    cancelable: config.cancelable ?? true,
    dismiss: () => close('dismissed'),
  }
}

type Pairs = [string, string | null][]
type Tell<Value = unknown> = (error: unknown, value?: Value) => void

/** React Native's modules, and those of the libraries that are made like them. */
const modules: Record<string, object> = {
  ...networkModules,
  PlatformConstants: constants({
    reactNativeVersion: { major: 0, minor: 86, patch: 3 },
    Version: 35,
    Release: '15',
    Model: 'Phone',
    Brand: 'double',
    Manufacturer: 'double',
    uiMode: 'normal',
  }),
  DeviceInfo: constants({ Dimensions: { windowPhysicalPixels: pixels, screenPhysicalPixels: pixels } }),
  SourceCode: constants({ scriptURL: `${DEVELOPMENT_SERVER}index.bundle?platform=android&dev=true` }),
  AppState: {
    ...constants({ initialAppState: 'active' }),
    getCurrentAppState: (tell: (state: object) => void) => tell({ app_state: outside.appState }),
  },
  Appearance: { getColorScheme: () => 'light' },
  I18nManager: constants({ isRTL: false, doLeftAndRightSwapInRTL: true, localeIdentifier: 'en_GB' }),
  StatusBarManager: {
    ...constants({ HEIGHT: insets.top, DEFAULT_BACKGROUND_COLOR: 0 }),
    setStyle() {},
    setHidden() {},
  },
  SoundManager: { playTouchSound() {} },
  AccessibilityInfo: {
    isReduceMotionEnabled: answering(false),
    isTouchExplorationEnabled: answering(false),
    isAccessibilityServiceEnabled: answering(false),
    announceForAccessibility: (text: string) => void outside.announced.push(text),
  },
  DeviceEventManager: {
    invokeDefaultBackPressHandler() {
      outside.hasLeft = true
    },
  },
  DialogManagerAndroid: {
    ...constants({ buttonClicked: 'buttonClicked', dismissed: 'dismissed', ...BUTTONS }),
    showAlert,
  },
  ToastAndroid: constants({}),
  ShareModule: {},
  IntentAndroid: {
    getInitialURL: async () => setup.launchUrl,
    openSettings: async () => changeAppState('background'),
    canOpenURL: async (url: string) => /^(https?|mailto|tel|sms|market|geo|fb|whatsapp|twitter):/.test(url),
  },
  KeyboardObserver: {},
  ImageLoader: {
    async getSize(uri: string) {
      const size = await machine.pictureSize(uri)
      if (!size) throw new Error(`No picture at ${uri}`)
      return [size.width, size.height]
    },
  },
  Vibration: {},
  HeadlessJsTaskSupport: {},
  NativeAnimatedModule: animatedModule,
  NativeAnimatedTurboModule: animatedModule,
  NativeMicrotasksCxx: {
    queueMicrotask: (work: () => void) => void Promise.resolve().then(guarded(work)),
  },
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (work: (deadline: object) => void) =>
      later(() => work({ didTimeout: false, timeRemaining: () => 10 }), 1),
    cancelIdleCallback: machine.stopTimer,
  },
  BlobModule: {
    ...constants({ BLOB_URI_SCHEME: 'content', BLOB_URI_HOST: 'blobs' }),
    addNetworkingHandler() {},
  },
  FileReaderModule: {},
  RNCAsyncStorage: {
    getAllKeys: (tell: Tell<string[]>) => tell(null, [...stored.keys()]),
    multiGet: (keys: string[], tell: Tell<Pairs>) =>
      tell(
        null,
        keys.map((key) => [key, stored.get(key) ?? null]),
      ),
    multiSet(pairs: [string, string][], tell: Tell) {
      for (const [key, value] of pairs) stored.set(key, value)
      tell(null)
    },
    multiRemove(keys: string[], tell: Tell) {
      for (const key of keys) stored.delete(key)
      tell(null)
    },
  },
  RNCWebViewModule: {},
  RNViewShot: {},
  RNSVGSvgViewModule: {},
  RNSVGRenderableModule: {},
  RNCSafeAreaContext: constants({
    initialWindowMetrics: { insets, frame: { x: 0, y: 0, width, height } },
  }),
  NativeDOMCxx: {
    linkRootNode: (rootTag: number, handle: unknown) => ({ tag: rootTag, handle, props: {}, children: [] }),
    measure: renderer.measure,
    measureInWindow: renderer.measureInWindow,
    measureLayout: renderer.measureLayout,
    setNativeProps: renderer.setNativeProps,
    getBoundingClientRect: renderer.getBoundingClientRect,
  },
  DevSettings: {},
  NativeReactNativeFeatureFlagsCxx: Object.fromEntries(
    ['enableBridgelessArchitecture', 'enableFabricRenderer', 'useTurboModules'].map((name) => [
      name,
      () => true,
    ]),
  ),
}

const listening = { addListener() {}, removeListeners() {} }

export function installModules() {
  const moduleOf = (name: string) => (modules[name] ? { ...listening, ...modules[name] } : null)
  const kept = new Map<string, object | null>()
  const get = (name: string) => {
    if (!kept.has(name)) kept.set(name, moduleOf(name))
    return kept.get(name)
  }
  Object.assign(scope, {
    nativeFabricUIManager: renderer,
    __turboModuleProxy: get,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => get(String(name)) ?? undefined }),
    RN$LegacyInterop_UIManager_getConstants: () => ({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => ({}),
    RN$LegacyInterop_UIManager_getDefaultEventTypes: () => [],
    __nativeComponentRegistry__hasComponent: () => true,
  })
}
