import { syncCurrentDeviceSettings } from '../../data/appLevel/deviceAction'
import { initAnonymousUser, initUser } from '../session/session'
import { updateAnonymousUser } from './ownRecords'
import { changeTolvaneUserCount } from './userCounters'

/** For whoever uses the app, with an account or without. */
export const userAction = { init: initUser, syncCurrentDeviceSettings, changeTolvaneUserCount }

export const aUserAction = { init: initAnonymousUser, updateWithAttributes: updateAnonymousUser }
