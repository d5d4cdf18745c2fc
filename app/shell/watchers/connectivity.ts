import { type ConnectionType, NetInfo } from '../../../device/phone/network'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { ConnectivityType } from '../../store/appLevel/app'
import { inBackground } from '../../store/inBackground'
import { stopAll, type Watcher } from './watcher'

const CONNECTIVITY: Record<ConnectionType, ConnectivityType> = {
  WIFI: 'wifi',
  wifi: 'wifi',
  MOBILE: 'cell',
  cell: 'cell',
  NONE: 'none',
  none: 'none',
  UNKNOWN: 'unknown',
  unknown: 'unknown',
}

/** Keeps the kind of network in the store, where the request road and the pictures read it. */
export const watchConnectivity: Watcher = ({ dispatch }) => {
  const note = (type: ConnectionType) =>
    dispatch(action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType: CONNECTIVITY[type] }))
  inBackground(async () => note(await NetInfo.fetch()))
  return stopAll(NetInfo.addListener('change', note))
}
