import type { StoredContact } from '../contacts/system/addressBook'
import type { NotificationData } from '../notifications/system/notifications'
import type { Sharing } from '../outside/system/sharing'
import type { PermissionKind, PermissionState } from '../phone/permissions'
import type { Hardware } from '../phone/system/facts'
import type { DetailedLocation, GeoIp, Point } from '../places/geo'
import type { PlacePrediction } from '../places/places'

/** How the test device behaves. It is read at each use, so a test may change it on the way. */
export interface DeviceScript {
  os?: 'android' | 'ios'
  window?: { width: number; height: number }
  /** What a browser knows of its window besides. */
  browser?: Pick<Hardware, 'orientation' | 'maxWidth'>
  languages?: string[]
  /** The country of both the system and the SIM. */
  country?: string
  location?: {
    /** Answers to successive position requests; the last one repeats. Without any, no position is found. */
    positions?: (Point | { code: number })[]
    geoip?: GeoIp
    address?: DetailedLocation & { name?: string }
    /** In place of the country that the point really lies in. */
    countryCode?: string
    places?: (PlacePrediction & Point)[]
  }
  /** The present state by kind; not known where none is given. */
  permissions?: Partial<Record<PermissionKind, PermissionState>>
  /** What each system prompt answers; granted where none is given. */
  prompts?: Partial<Record<PermissionKind, PermissionState>>
  /** The address book, or the error with which reading it fails. */
  contacts?: Partial<StoredContact>[] | Error
  /** The address that started the app, and its deep-link parameters. */
  links?: { launch?: string | { uri: string }; params?: Record<string, unknown> }
  /** The address at which a visit to the browser ends. Without one the person just comes back. */
  visit?: string | ((url: string) => string | null | Promise<string | null>)
  /** Who signs in at each provider. Without an entry the person cancels. */
  signIn?: Partial<
    Record<'google' | 'facebook' | 'apple', { token: string; name?: string; email?: string; photo?: string }>
  >
  /** Whether a share completes, by channel; it does where nothing is given. */
  share?: Partial<Record<keyof Sharing, boolean>>
  notifications?: { initial?: NotificationData; token?: string }
  files?: {
    /** What the person chooses in the photo picker. Without any they cancel. */
    photos?: { data: Blob; width: number; height: number }[]
    /** The first frame of every clip. */
    still?: Blob
    /** What each address gives. A download from any other fails. */
    downloads?: Record<string, Blob>
  }
}
