import type { NotificationData } from '../system/notifications'

/** How the test device behaves. It is read at each use, so a test may change it on the way. */
export interface DeviceScript {
  os?: 'android' | 'ios'
  window?: { width: number; height: number }
  languages?: string[]
  /** The country of both the system and the SIM. */
  country?: string
  notifications?: { initial?: NotificationData; token?: string }
  files?: {
    /** What each address gives. A download from any other fails. */
    downloads?: Record<string, Blob>
  }
}
