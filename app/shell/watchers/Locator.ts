import { type LatLng, toLatLng } from '../../../contract/values'
import { PermissionModule } from '../../../device/phone/permissions'
import { geoip, isSameLocation } from '../../../device/places/geo'
import type { PositionOptions } from '../../../device/places/location'
import { Geolocation, type Position, type PositionError } from '../../../device/places/location'
import { geolocationAction } from '../../data/appLevel/geolocationAction'
import { alertAction } from '../../store/alerts/alertAction'
import {
  ERROR_PERMISSION_DENIED,
  ERROR_POSITION_UNAVAILABLE,
  ERROR_TIMEOUT,
  type GeolocationSource,
} from '../../store/appLevel/geolocation'
import type { AppStore } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import {
  GEOLOCATION_DEFAULT_TIMEOUT,
  GEOLOCATION_MAX_AGE,
  GEOLOCATION_MAX_RETRY,
} from '../../store/vocabulary/geoConstants'

export interface LocationInfo {
  /** False when no new position was found, so that the last known one has to do. */
  isFresh: boolean
}

const requestAgain = () => eventBus.emit(ACTION_NEW_LOCATION_REQUESTED, { maximumAge: GEOLOCATION_MAX_AGE })

/** Finds out where the person is and puts that into the store. Asking for the permission is not its job. */
export class Locator {
  private retries = 0
  private watchId?: number
  /** Since the last position. Whoever then tries again in vain goes on without one. */
  private hasTold = false

  constructor(
    private readonly store: AppStore,
    private readonly onLocationReceive: (info: LocationInfo) => void,
  ) {}

  /** A stored fix may answer at once; the watch then brings the next one. */
  fromDevice({ maximumAge, timeout }: PositionOptions): void {
    const options = { maximumAge, timeout: timeout || GEOLOCATION_DEFAULT_TIMEOUT }
    let last: LatLng | undefined
    const onPosition = ({ coords }: Position) => {
      const point = toLatLng(coords)
      if (isSameLocation(point, last)) return
      last = point
      this.retries = 0
      this.hasTold = false
      this.handOn(point, 'device')
    }
    const onWatchedPosition = (position: Position) => {
      this.endWatch()
      onPosition(position)
    }
    // The watch does not report its errors: the read below meets the same ones, and each should count once.
    this.watchId ??= Geolocation.watchPosition(onWatchedPosition, this.endWatch, options)
    Geolocation.getCurrentPosition(onPosition, this.onError, options)
  }

  async fromNetwork(): Promise<void> {
    const before = this.known.lastKnownGeolocation
    const found = await geoip()
    // A position that has arrived meanwhile is no worse than this one.
    if (!found || this.known.lastKnownGeolocation !== before) return
    this.handOn(toLatLng(found), 'geoip')
  }

  endWatch = (): void => {
    if (this.watchId !== undefined) Geolocation.clearWatch(this.watchId)
    this.watchId = undefined
  }

  private get known() {
    return this.store.getState().geolocation
  }

  private handOn(point: LatLng, source: GeolocationSource): void {
    inBackground(() => this.store.dispatch(geolocationAction.updateLastKnownGeolocation(point, { source })))
    this.onLocationReceive({ isFresh: true })
  }

  private onError = (error: PositionError): void => {
    this.store.dispatch(geolocationAction.onLocationReceiveError(error))
    const { lastKnownGeolocation: point } = this.known
    // However this ends, the feed needs some place to show.
    if (!point) void this.fromNetwork()

    if (error.code === ERROR_PERMISSION_DENIED) {
      this.tellDenied()
    } else if (error.code === ERROR_POSITION_UNAVAILABLE) {
      this.tellUnable()
    } else if (this.retries < GEOLOCATION_MAX_RETRY) {
      this.retries++
      requestAgain()
    } else if (point) {
      this.retries = 0
      this.onLocationReceive({ isFresh: false })
    } else if (error.code === ERROR_TIMEOUT) {
      this.tellUnable()
    }
  }

  private tellDenied(): void {
    this.tellOnce(PermissionModule.goToApplicationSettings, (buttons) =>
      alertAction.two({
        mfKeyTitle: 'permission.location.title.denied',
        mfKeyContent: 'permission.location.content.denied',
        ...buttons,
      }),
    )
  }

  private tellUnable(): void {
    if (!this.known.lastKnownGeolocation) {
      const reason = 'Unable to fetch location'
      this.store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_STUCK_WHEN_LAUNCHING, { reason }))
    }
    this.tellOnce(PermissionModule.goToSystemLocationSettings, geolocationAction.unableToFetchLocation)
  }

  private tellOnce(openSettings: () => unknown, alert: typeof geolocationAction.unableToFetchLocation): void {
    if (this.hasTold) return
    this.hasTold = true
    this.store.dispatch(
      alert({
        positive: { mfKey: 'permission.label.go_to_settings', callback: openSettings },
        negative: { mfKey: 'permission.label.try_again', callback: requestAgain },
      }),
    )
  }
}
