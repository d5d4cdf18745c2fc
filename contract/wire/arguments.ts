import type { LatLng } from '../values'

export type Paging = { limit: number; offset: number }

/** When a step of a deal was pressed, by the back end's clock. One that has been on its way for long is refused. */
export type Press = { pressed_at?: string }

/** Where the sender was; stored with the message or deal step. */
export type SenderGeo = {
  sender_geo?: LatLng
  /** True when the position comes from the device, not from the network address. */
  sender_shared_location?: boolean
}
