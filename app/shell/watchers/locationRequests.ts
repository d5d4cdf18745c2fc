import { PermissionModule } from '../../../device/phone/permissions'
import type { PositionOptions } from '../../../device/places/location'
import type { MessageKey } from '../../i18n/translate'
import { permissionAction } from '../../store/appLevel/permissionAction'
import type { AppStore } from '../../store/currentStore'
import { eventBus, type LocationRequest } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../../store/eventNames'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { type LocationInfo, Locator } from './Locator'
import { type Stop, stopAll } from './watcher'

/** A browser's question can be left unanswered for ever. After this long the app goes on without it. */
export const SYSTEM_QUESTION_PATIENCE_MS = 5000

const { PERMISSION_GRANTED, PERMISSION_NOT_KNOW, PERMISSION_DENIED, PERMISSION_NEVER_ASK_AGAIN } =
  PermissionModule

function runAll(callbacks: (() => void)[]) {
  for (const callback of callbacks.splice(0)) callback()
}

/** Serves every request for a new location: settles the permission, then lets the device or the network tell. */
export function watchLocationRequests(
  store: AppStore,
  onLocationReceive: (info: LocationInfo) => void,
): Stop {
  const { dispatch } = store
  const locator = new Locator(store, onLocationReceive)
  const whenAsked: (() => void)[] = []
  const whenGranted: (() => void)[] = []
  /** There is one question at a time; a request that comes meanwhile shares its answer. */
  let question: 'none' | 'open' | 'ignored' = 'none'
  let patience: ReturnType<typeof setTimeout> | undefined

  function doWithoutDevice() {
    void locator.fromNetwork()
    runAll(whenAsked)
  }

  const agreesTo = (mfKeyTitle: MessageKey, mfKeyContent: MessageKey, showGotoSettings = false) =>
    new Promise<boolean>((answer) =>
      dispatch(
        permissionAction.showPermissionDialog({
          mfKeyTitle,
          mfKeyContent,
          showGotoSettings,
          positiveCallback: () => answer(true),
          negativeCallback: () => answer(false),
        }),
      ),
    )

  async function askSystem(): Promise<boolean> {
    patience = setTimeout(() => {
      question = 'ignored'
      doWithoutDevice()
    }, SYSTEM_QUESTION_PATIENCE_MS)
    const { location } = await dispatch(permissionAction.requestLocationPermission())
    clearTimeout(patience)
    if (location !== PERMISSION_DENIED) return location === PERMISSION_GRANTED

    // The system would ask once more, so the reason is explained first. A person who refuses that too has answered.
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_SHOWED_LOCATION_DENIED_PERMISSION_PROMPT))
    return (
      (await agreesTo('permission.location.title.second', 'permission.location.rationale')) && askSystem()
    )
  }

  async function obtainPermission(request: LocationRequest): Promise<boolean> {
    const { location } = await dispatch(permissionAction.checkLocationPermission())
    if (location === PERMISSION_GRANTED) return true
    // What Android allows "only this time" ends with the app's run, and reads as a refusal from then on.
    const wasAllowed = location === PERMISSION_DENIED && store.getState().geolocation.source === 'device'
    // Somebody who has refused the system is asked again only for what needs the device's own position.
    if (location !== PERMISSION_NOT_KNOW && !wasAllowed && !request.requireLevel) return false
    const content = request.dialogMFKeyContentOverride ?? 'permission.location.content.first'
    const explain = (showGotoSettings: boolean) =>
      agreesTo('permission.location.title.first', content, showGotoSettings)
    if (location !== PERMISSION_NEVER_ASK_AGAIN) return (await explain(false)) && askSystem()
    if (await explain(true)) void PermissionModule.goToApplicationSettings()
    return false
  }

  async function onRequest(options: PositionOptions = {}, request: LocationRequest = {}) {
    if (request.onPermissionAsked) whenAsked.push(request.onPermissionAsked)
    if (request.onPermissionGranted) whenGranted.push(request.onPermissionGranted)
    if (question === 'ignored') doWithoutDevice()
    if (question !== 'none') return

    question = 'open'
    const isGranted = await obtainPermission(request)
    question = 'none'
    if (!isGranted) {
      // A permission that is given later, for something else, must not open what was refused now.
      whenGranted.length = 0
      return doWithoutDevice()
    }
    locator.fromDevice(options)
    runAll(whenAsked)
    runAll(whenGranted)
  }

  return stopAll(eventBus.addListener(ACTION_NEW_LOCATION_REQUESTED, onRequest), locator.endWatch, () =>
    clearTimeout(patience),
  )
}
