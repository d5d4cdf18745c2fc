import { syncCurrentDeviceSettings } from '../store/deviceAction'
import { updateAnonymousUser } from './ownRecords'
import { initAnonymousUser, initUser } from './session'
import { changeTolvaneUserCount } from './userCounters'

/** For whoever uses the app, with an account or without. */
export const userAction = { init: initUser, syncCurrentDeviceSettings, changeTolvaneUserCount }

export const aUserAction = { init: initAnonymousUser, updateWithAttributes: updateAnonymousUser }
