import type { LatLng } from '../values'

export type Paging = { limit: number; offset: number }

/** Where the sender was; stored with the message or deal step. */
export type SenderGeo = {
  sender_geo?: LatLng
  /** True when the position comes from the device, not from the network address. */
  sender_shared_location?: boolean
}
