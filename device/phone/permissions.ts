import { emitter } from '../core/emitter'
import { deviceState, facility } from '../core/facility'
import { settings } from '../core/settings'
import { queue } from '../core/settling'
import { pushEvents, pushToken } from '../notifications/pushToken'
import { SystemAlert } from '../overlays/dialogs'
import { platform } from './platform'
import { type AskedKind, consent, type PermissionState } from './system/consent'

export type { PermissionState }
export type PermissionKind = AskedKind | 'gallery' | 'writeGallery' | 'appTracking'

const CHANGE_EVENTS = {
  EVENT_LOCATION_PERMISSION_CHANGE: 'locationPermissionChange',
  EVENT_CAMERA_PERMISSION_CHANGE: 'cameraPermissionChange',
  EVENT_GALLERY_PERMISSION_CHANGE: 'galleryPermissionChange',
  EVENT_CONTACT_PERMISSION_CHANGE: 'contactPermissionChange',
  EVENT_PUSH_NOTIFICATION_PERMISSION_CHANGE: 'pushNotificationPermissionChange',
  EVENT_WRITE_GALLERY_PERMISSION_CHANGE: 'writeGalleryPermissionChange',
  EVENT_MICRPHONE_PERMISSION_CHANGE: 'microphonePermissionChange',
  EVENT_APP_TRACKING_PERMISSION_CHANGE: 'appTrackingPermissionChange',
} as const

/** The state of the one kind that was asked about. */
export type PermissionAnswer = Partial<Record<PermissionKind, PermissionState>>

type ChangeEvent = `${PermissionKind}PermissionChange`

const events = deviceState(emitter<Record<ChangeEvent, [PermissionAnswer]>>)

/** The system must never ask two things over each other. */
const prompts = deviceState(queue)

/**
 * These need no question: photos come through the system's picker and leave through its share sheet, and nothing is
 * tracked outside the app.
 */
const SETTLED = {
  gallery: 'PERMISSION_GRANTED',
  writeGallery: 'PERMISSION_GRANTED',
  appTracking: 'PERMISSION_NEVER_ASK_AGAIN',
} as const

const isSettled = (kind: PermissionKind): kind is keyof typeof SETTLED => kind in SETTLED

const stateOf = async (kind: PermissionKind): Promise<PermissionState> =>
  isSettled(kind) ? SETTLED[kind] : consent.check(kind).catch(() => 'PERMISSION_NOT_KNOW')

/** Asks the person unless the answer is certain. Never rejects. */
export async function obtainPermission(kind: PermissionKind): Promise<PermissionState> {
  const isOpen = (state: PermissionState) => state === 'PERMISSION_NOT_KNOW' || state === 'PERMISSION_DENIED'
  const before = await stateOf(kind)
  if (isSettled(kind) || !isOpen(before)) return before
  return prompts()(async () => {
    // An earlier request in the queue may have brought the answer.
    const state = await stateOf(kind)
    return isOpen(state) ? consent.ask(kind).catch(() => 'PERMISSION_DENIED' as const) : state
  })
}

const answerOf = <Kind extends PermissionKind>(kind: Kind, state: PermissionState) =>
  ({ [kind]: state }) as Record<Kind, PermissionState>

const check =
  <Kind extends PermissionKind>(kind: Kind, onAndroid?: PermissionState) =>
  async () =>
    answerOf(kind, onAndroid && platform.OS === 'android' ? onAndroid : await stateOf(kind))

const request =
  <Kind extends PermissionKind>(kind: Kind) =>
  async () => {
    const { emit } = events()
    const answer = answerOf(kind, await obtainPermission(kind))
    // The event follows on a later turn, so that a listener that is added after the call still hears it.
    setTimeout(() => emit<ChangeEvent>(`${kind}PermissionChange`, answer))
    return answer
  }

async function openSettings(page: 'application' | 'location') {
  if (await consent.openSettings(page)) return
  const { text } = settings()
  SystemAlert.alert(text('device.settings_help.title'), text('device.settings_help.content'))
}

export const PermissionModule = facility('PermissionModule', {
  PERMISSION_GRANTED: 'PERMISSION_GRANTED',
  PERMISSION_NOT_KNOW: 'PERMISSION_NOT_KNOW',
  PERMISSION_DENIED: 'PERMISSION_DENIED',
  PERMISSION_NEVER_ASK_AGAIN: 'PERMISSION_NEVER_ASK_AGAIN',
  ...CHANGE_EVENTS,
  addListener: (name: ChangeEvent, handler: (answer: PermissionAnswer) => void) =>
    events().addListener(name, handler),

  checkIsLocationPermissionGranted: check('location'),
  checkIsCameraPermissionGranted: check('camera'),
  checkIsGalleryPermissionGranted: check('gallery'),
  checkIsCameraOrGalleryPermissionGranted: async () => ({
    camera: await stateOf('camera'),
    gallery: await stateOf('gallery'),
  }),
  checkIsContactPermissionGranted: check('contact'),
  checkIsPushNotificationPermissionGranted: check('pushNotification', 'PERMISSION_GRANTED'),
  checkIsWriteGalleryPermissionGranted: check('writeGallery'),
  checkIsMicrophonePermissionGranted: check('microphone'),
  checkIsAppTrackingPermissionGranted: check('appTracking', 'PERMISSION_NOT_KNOW'),

  requestLocationPermission: request('location'),
  requestCameraPermission: request('camera'),
  requestGalleryPermission: request('gallery'),
  requestContactPermission: request('contact'),
  requestPushNotificationPermission: request('pushNotification'),
  requestWriteGalleryPermission: request('writeGallery'),
  requestMicrophonePermission: request('microphone'),
  requestAppTrackingPermission: request('appTracking'),

  goToApplicationSettings: () => openSettings('application'),
  goToSystemLocationSettings: () => openSettings('location'),
  /** The token comes as the event "register" of `TolvanePushNotificationModule`. */
  refreshPushNotificationToken: async () => pushEvents.emit('register', await pushToken()),
})
