import { scope } from '../engine'
import { machine, setup } from '../machine'
import { media } from './media'
import { notifications } from './notifications'
import { EventEmitter, made, makeModules, NativeModule, SharedObject, SharedRef } from './objects'
import { services } from './services'
import { storage } from './storage'

// The views of these modules are declared in helper classes, which `readExpoModules` does not read.
const MORE_PROPERTIES: Record<string, string[]> = { ExpoVideo: ['player', 'nativeControls', 'contentFit'] }
const MORE_EVENTS: Record<string, string[]> = {
  ExpoCamera: ['onCameraReady', 'onMountError', 'onPictureSaved'],
  ExpoVideo: ['onFirstFrameRender'],
}

function getViewConfig(moduleName: string, viewName?: string) {
  const views = setup.expo[moduleName]?.views ?? {}
  const view = viewName ? views[viewName] : Object.values(views)[0]
  if (!view) return null
  const properties = [...view.properties, ...(MORE_PROPERTIES[moduleName] ?? [])]
  const events = [...view.events, ...(MORE_EVENTS[moduleName] ?? [])]
  return {
    validAttributes: Object.fromEntries(properties.map((name) => [name, true])),
    directEventTypes: Object.fromEntries(
      events.map((name) => [`top${name.slice(2)}`, { registrationName: name }]),
    ),
  }
}

export function installExpo() {
  makeModules({ ...media, ...notifications, ...services, ...storage })
  scope.expo = {
    EventEmitter,
    SharedObject,
    SharedRef,
    NativeModule,
    modules: made,
    getViewConfig,
    uuidv4: machine.uuid,
    cacheDir: 'file:///data/cache/',
    documentsDir: 'file:///data/files/',
    installOnUIRuntime() {},
  }
}
