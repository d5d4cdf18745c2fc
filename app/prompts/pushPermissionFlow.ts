import { PermissionModule } from '../../device/phone/permissions'
import { platform } from '../../device/phone/platform'
import { requestDeviceToken } from '../data/appLevel/deviceAction'
import { incrementRejectPushCount } from '../data/functions/appFunctions'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { permissionAction } from '../store/appLevel/permissionAction'
import { store } from '../store/currentStore'
import { isRegistered } from '../store/currentUser'
import { inBackground } from '../store/inBackground'
import { storage } from '../store/storage/storage'
import {
  STORAGE_PUSH_NOTIFICATION_PERMISSION_ONCE_KEY_PREFIX,
  STORAGE_PUSH_NOTIFICATION_PERMISSION_PERIODIC_KEY_PREFIX,
} from '../store/storage/storageKeys'
import { COUNT, MARK, storedValue } from '../store/storage/storedValue'

const PUSH_PERMISSION_PERIOD = 4
const SYSTEM_ANSWER_WAIT_MS = 10_000

/** The first of the three that is given counts. With none, the person is asked at most once a day. */
export interface PushPermissionOptions {
  /** Ask now, however often it was asked before. */
  mustShowOnce?: boolean
  /** Ask on every fourth call with this key, from the first on, and at most once a day. */
  periodicKey?: string
  /** Ask on the first call ever with this key. */
  onceKey?: string
  /** Called exactly once, whatever happens. */
  onFlowEnded?(result: { granted: boolean }): void
}

async function isFirstCall(onceKey: string) {
  const mark = storedValue(STORAGE_PUSH_NOTIFICATION_PERMISSION_ONCE_KEY_PREFIX + onceKey, MARK)
  if (await mark.get()) return false
  await mark.set()
  return true
}

async function isPeriodDue(periodicKey: string) {
  const calls = storedValue(STORAGE_PUSH_NOTIFICATION_PERMISSION_PERIODIC_KEY_PREFIX + periodicKey, COUNT)
  const before = await calls.get()
  await calls.set((before + 1) % PUSH_PERMISSION_PERIOD)
  return before % PUSH_PERMISSION_PERIOD === 0
}

/** Whether to ask: "now", as the one question of the day ("daily"), or not at all (null). */
async function turnOf({ mustShowOnce, periodicKey, onceKey }: PushPermissionOptions) {
  if (mustShowOnce) return 'now'
  if (periodicKey) {
    if (!(await isPeriodDue(periodicKey))) return null
  } else if (onceKey) {
    return (await isFirstCall(onceKey)) ? 'now' : null
  }
  return (await storage.getPushNotificationPermissionAskedForToday()) ? null : 'daily'
}

function reportPushRejection() {
  if (isRegistered()) inBackground(() => store.dispatch(incrementRejectPushCount()))
}

const explain = (showGotoSettings: boolean) =>
  new Promise<boolean>((agrees) =>
    store.dispatch(
      permissionAction.showPermissionDialog({
        mfKeyTitle: 'permission.push.title',
        mfKeyContent: 'permission.push.content',
        showGotoSettings,
        positiveCallback: () => agrees(true),
        negativeCallback: () => agrees(false),
      }),
    ),
  )

async function askSystem() {
  const answer = await PermissionModule.requestPushNotificationPermission()
  store.dispatch(action(ActionTypes.PERMISSIONS_CHANGED, answer))
  const granted = answer.pushNotification === PermissionModule.PERMISSION_GRANTED
  // Only now is there a token that reaches the closed app.
  if (granted) inBackground(() => store.dispatch(requestDeviceToken()))
  else reportPushRejection()
  return granted
}

/** An answer that comes after the wait is still stored, but the flow has ended by then. */
function askSystemInTime() {
  let timer: ReturnType<typeof setTimeout>
  const waited = new Promise<false>((resolve) => {
    timer = setTimeout(() => resolve(false), SYSTEM_ANSWER_WAIT_MS)
  })
  return Promise.race([askSystem(), waited]).finally(() => clearTimeout(timer))
}

async function runFlow(options: PushPermissionOptions): Promise<boolean> {
  const turn = await turnOf(options)
  const { pushNotification: state } = await PermissionModule.checkIsPushNotificationPermissionGranted()
  if (state === PermissionModule.PERMISSION_GRANTED) return true
  if (!turn || state === PermissionModule.PERMISSION_DENIED) return false

  if (turn === 'daily') inBackground(storage.markPushNotificationPermissionAskedForNow)
  const isUpToSettings = state === PermissionModule.PERMISSION_NEVER_ASK_AGAIN
  if (!(await explain(isUpToSettings))) reportPushRejection()
  else if (isUpToSettings) inBackground(PermissionModule.goToApplicationSettings)
  else return askSystemInTime()
  return false
}

/** The one way to ask for the push permission: the app explains first, and only then the system asks. */
export async function executePushNotificationPermissionFlow(options: PushPermissionOptions = {}) {
  // The splash waits for the outcome, so a failing storage must end the flow as well.
  const granted = platform.OS !== 'ios' || (await runFlow(options).catch(() => false))
  options.onFlowEnded?.({ granted })
}
