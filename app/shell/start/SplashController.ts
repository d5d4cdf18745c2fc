import type { LatLng } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { TolvaneFeedSplashScreenModule as screen } from '../../../device/overlays/splash'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { appAction } from '../../data/appLevel/appAction'
import { downloadStaticMap } from '../../data/road/staticMap'
import { executePushNotificationPermissionFlow } from '../../prompts/pushPermissionFlow'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import type { AppStore } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED, ACTION_SPLASH_SCREEN_DISMISS } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { GEOLOCATION_MAX_AGE } from '../../store/vocabulary/geoConstants'
import { loadedPages, loadPages } from '../laterPages'
import { logLaunch } from './launchLog'
import {
  INITIAL_SPLASH_STATE,
  nextSplashState,
  type SplashEvent,
  type SplashStage,
  STAGE_MS,
} from './splashMachine'

/** On a line that has not brought the pages within this time, the map would come too late as well. */
const PAGES_DUE_MS = 300

const downloadMap = async (centre: LatLng) =>
  (await downloadStaticMap(centre, { zoom: '14', format: 'jpg' }, 'splash_screen_map.png'))?.url

/** Runs the splash's machine: feeds it events, keeps its timer, and does what each stage begins with. */
export class SplashController {
  private state = INITIAL_SPLASH_STATE
  private timer?: ReturnType<typeof setTimeout>
  /** The one download of a run; the first position decides what it shows. */
  private map?: Promise<string | undefined>

  constructor(private readonly store: AppStore) {}

  /** To be called when the first screen is chosen. Any screen but the home feed is shown without the radar. */
  begin({ hasDestination }: { hasDestination: boolean }): void {
    if (hasDestination || !this.playsRadar()) this.dismiss()
    else {
      this.send('play')
      void this.fetchMap()
    }
    eventBus.emit(
      ACTION_NEW_LOCATION_REQUESTED,
      { maximumAge: GEOLOCATION_MAX_AGE },
      { onPermissionAsked: () => this.onLocationAsked() },
    )
  }

  /** Fades the splash out once the screen below has drawn and stands still. */
  dismiss(): void {
    void runAfterInteractions(() => this.send('dismiss'))
  }

  /** For a person who had to finish their profile first, and so has missed the opening. */
  replay(): void {
    this.send('showAgain')
  }

  onLocationReceive = ({ isFresh }: { isFresh: boolean }): void =>
    this.send(isFresh ? 'freshPosition' : 'oldPosition')

  stop = (): void => {
    clearTimeout(this.timer)
    this.state = { ...this.state, stage: 'gone' }
  }

  private playsRadar(): boolean {
    const { abTest, app } = this.store.getState()
    return abTest.abTestRadar !== 'no-radar' || Boolean(app.isFirstTimeLaunchApp)
  }

  private fetchMap() {
    const known = getLastKnownGeolocation(this.store.getState())
    if (known) this.map ??= this.downloadLater(known).catch(ignore)
    return this.map
  }

  /** On a slow line the pages, which the first tap needs, come before what only decorates the start. */
  private async downloadLater(centre: LatLng) {
    await loadPages()
    return this.state.stage === 'gone' ? undefined : downloadMap(centre)
  }

  private onLocationAsked(): void {
    logLaunch('SplashScreenMixin#onLocationAsked')
    void executePushNotificationPermissionFlow({
      onceKey: 'splash-screen',
      onFlowEnded: () => this.send('answered'),
    })
    inBackground(() => this.store.dispatch(appAction.onLaunchAppLocationPermissionAsked()))
  }

  private send(event: SplashEvent): void {
    const before = this.state.stage
    this.state = nextSplashState(this.state, event)
    const { stage } = this.state
    if (stage === before) return
    logLaunch(`SplashScreenMixin#${stage}`)
    clearTimeout(this.timer)
    if (STAGE_MS[stage]) this.timer = setTimeout(() => this.send('timeUp'), STAGE_MS[stage])
    this.entries[stage]?.()
  }

  private onAnimationEnded = () => this.send('animationEnded')

  private offerKnownPosition = () => {
    if (getLastKnownGeolocation(this.store.getState())) this.send('oldPosition')
  }

  private showMap = async () => {
    setTimeout(() => loadedPages() || this.send('timeUp'), PAGES_DUE_MS)
    const url = await this.fetchMap()
    if (url) screen.animateSecondPhase(url)
    this.send('mapSettled')
  }

  private readonly entries: Partial<Record<SplashStage, () => unknown>> = {
    still: () => this.begin({ hasDestination: false }),
    radar: () => screen.animateFirstPhase(),
    lateRadar: this.offerKnownPosition,
    lastRadar: this.offerKnownPosition,
    loadingMap: this.showMap,
    zoomOut: () => screen.animateThirdPhase(this.onAnimationEnded),
    fadeOut: () => screen.animateDismiss(this.onAnimationEnded),
    gone: () => eventBus.emit(ACTION_SPLASH_SCREEN_DISMISS),
    returning: () => screen.showWithAnimation(this.onAnimationEnded),
  }
}
