import { PermissionModule } from '../../../device/phone/permissions'
import { type AsyncThunk, action, type Thunk } from '../action'
import { ActionTypes } from '../actionTypes'
import { type AlertText, alertAction } from '../alerts/alertAction'
import type { PermissionStates } from './permission'

/** A refusal that comes faster than this was the system's, which showed no prompt. */
const UNPROMPTED_ANSWER_MS = 500

type Explanation = Pick<AlertText, 'mfKeyTitle' | 'mfKeyContent'>

/** An action that asks the device, mirrors the answer in the store and hands it on. */
const mirrored =
  <States extends PermissionStates>(
    type: typeof ActionTypes.PERMISSIONS_CHECKED | typeof ActionTypes.PERMISSIONS_CHANGED,
    ask: () => Promise<States>,
  ) =>
  (): AsyncThunk<States> =>
  async (dispatch) => {
    const states = await ask()
    dispatch(action(type, states))
    return states
  }

const check = <States extends PermissionStates>(ask: () => Promise<States>) =>
  mirrored(ActionTypes.PERMISSIONS_CHECKED, ask)
const request = <States extends PermissionStates>(ask: () => Promise<States>) =>
  mirrored(ActionTypes.PERMISSIONS_CHANGED, ask)

const checkAllPermissions = check(async (): Promise<PermissionStates> => {
  const answers = await Promise.all([
    PermissionModule.checkIsContactPermissionGranted(),
    PermissionModule.checkIsPushNotificationPermissionGranted(),
    PermissionModule.checkIsLocationPermissionGranted(),
    PermissionModule.checkIsGalleryPermissionGranted(),
    PermissionModule.checkIsCameraPermissionGranted(),
    PermissionModule.checkIsAppTrackingPermissionGranted(),
  ])
  return Object.assign({}, ...answers)
})

const askForContacts = request(() => PermissionModule.requestContactPermission())

const requestContactPermissionDirectly =
  (explanation: Explanation): AsyncThunk =>
  async (dispatch) => {
    const askedAt = Date.now()
    const { contact } = await dispatch(askForContacts())
    if (
      contact === PermissionModule.PERMISSION_NEVER_ASK_AGAIN &&
      Date.now() - askedAt < UNPROMPTED_ANSWER_MS
    ) {
      dispatch(
        alertAction.settingsCancel({
          ...explanation,
          positive: { callback: () => PermissionModule.goToApplicationSettings() },
        }),
      )
    }
  }

interface PermissionDialog extends Explanation {
  showGotoSettings?: boolean
  positiveCallback?: () => unknown
  negativeCallback?: () => unknown
}

function showPermissionDialog({
  showGotoSettings,
  positiveCallback,
  negativeCallback,
  ...explanation
}: PermissionDialog): Thunk {
  const show = showGotoSettings ? alertAction.settingsDontAllow : alertAction.allowDontAllow
  return show({
    ...explanation,
    positive: { callback: positiveCallback },
    negative: { callback: negativeCallback },
  })
}

/** Explains first; the system is asked only when the person agrees. */
const requestContactPermission =
  ({ negativeCallback, ...explanation }: Explanation & Pick<PermissionDialog, 'negativeCallback'>): Thunk =>
  (dispatch) => {
    const positiveCallback = () => dispatch(requestContactPermissionDirectly(explanation))
    dispatch(showPermissionDialog({ ...explanation, positiveCallback, negativeCallback }))
  }

export const permissionAction = {
  checkAllPermissions,
  checkContactPermission: check(() => PermissionModule.checkIsContactPermissionGranted()),
  checkLocationPermission: check(() => PermissionModule.checkIsLocationPermissionGranted()),
  checkIsCameraOrGalleryPermissionGranted: check(() =>
    PermissionModule.checkIsCameraOrGalleryPermissionGranted(),
  ),
  checkIsMicrophonePermissionGranted: check(() => PermissionModule.checkIsMicrophonePermissionGranted()),
  requestLocationPermission: request(() => PermissionModule.requestLocationPermission()),
  requestCameraPermission: request(() => PermissionModule.requestCameraPermission()),
  requestGalleryPermission: request(() => PermissionModule.requestGalleryPermission()),
  requestMicrophonePermission: request(() => PermissionModule.requestMicrophonePermission()),
  requestAppTrackingPermission: request(() => PermissionModule.requestAppTrackingPermission()),
  requestContactPermissionDirectly,
  requestContactPermission,
  showPermissionDialog,
}
