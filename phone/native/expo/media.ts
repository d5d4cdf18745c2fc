import { setup } from '../machine'
import { inFrontOfApp, newFile, permission } from '../person'
import { type ModuleDouble, SharedObject, SharedRef } from './objects'

const camera = permission('camera')
const microphone = permission('microphone')

const SHOT = { width: 3000, height: 4000 }

const picked = () => ({ canceled: false, assets: [{ uri: newFile('picked.jpg'), ...SHOT }] })

class Image extends SharedRef {
  constructor(readonly own = SHOT) {
    super()
  }
  get width() {
    return this.own.width
  }
  get height() {
    return this.own.height
  }
  async saveAsync() {
    return { uri: newFile('saved.jpg'), ...this.own }
  }
}

class Context extends SharedObject {
  own = SHOT
  crop({ width, height }: typeof SHOT) {
    this.own = { width, height }
    return this
  }
  resize(size: Partial<typeof SHOT>) {
    this.own = { ...this.own, ...size }
    return this
  }
  async renderAsync() {
    return new Image(this.own)
  }
}

let stopRecording = () => {}

class VideoPlayer extends SharedObject {
  play() {}
  pause() {}
}

/** Whatever is photographed, picked or worked on is the one photo of the phone. */
export const media: Record<string, ModuleDouble> = {
  ExpoCamera: {
    module: {
      getCameraPermissionsAsync: camera.get,
      requestCameraPermissionsAsync: camera.request,
      getMicrophonePermissionsAsync: microphone.get,
      requestMicrophonePermissionsAsync: microphone.request,
    },
    view: {
      takePicture: async () => ({ uri: newFile('shot.jpg'), ...SHOT, format: 'jpg' }),
      record: () =>
        new Promise((resolve) => {
          stopRecording = () => resolve({ uri: newFile('film.mp4', setup.film) })
        }),
      stopRecording: async () => stopRecording(),
    },
  },
  ExpoImageManipulator: { module: { manipulate: () => new Context() }, classes: { Context, Image } },
  ExponentImagePicker: {
    module: {
      launchImageLibraryAsync: () => inFrontOfApp(picked),
      async getPendingResultAsync() {
        const isPending = setup.hasPickedLate
        setup.hasPickedLate = false
        return isPending ? picked() : null
      },
    },
  },
  // This phone caches no pictures.
  ExpoImage: { module: { getCachePathAsync: async () => null } },
  ExpoVideo: { classes: { VideoPlayer } },
}
