import { Component } from 'react'
import type { PresencePayload } from '../../../contract/wire/channels'
import type { Subscription } from '../../../device/core/emitter'
import { AppState, type AppStateName } from '../../../device/phone/appState'
import { onlinePing } from '../../data/functions/appFunctions'
import { pubsub } from '../../data/road/pubsub'
import { store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'

export const PRESENCE_INTERVAL_MS = 60_000

export type PresenceEvent = PresencePayload['event']

interface Props {
  /** Typeless ids of people. */
  channels: readonly string[]
  onEventReceived?(name: PresenceEvent): void
  shouldStartPing?: boolean
  shouldPublishOnlineEvent?: boolean
}

const ping = () => inBackground(() => store.dispatch(onlinePing()))

/** Hears when people come and go and, with the two flags, tells the same of me. It draws nothing. */
export class OnlineEventListener extends Component<Props> {
  static readonly EVENT_ONLINE = 'online'
  static readonly EVENT_OFFLINE = 'offline'

  private subscriptions: Subscription[] = []
  private appState?: Subscription
  private timer?: ReturnType<typeof setInterval>

  override componentDidMount() {
    this.follow(this.props.channels)
    this.appState = AppState.addListener('change', this.onAppStateChange)
    this.publish('online')
    if (!this.props.shouldStartPing) return
    ping()
    this.timer = setInterval(this.onMinute, PRESENCE_INTERVAL_MS)
  }

  override componentDidUpdate(before: Props) {
    if (before.channels.join() !== this.props.channels.join()) this.follow(this.props.channels)
  }

  override componentWillUnmount() {
    this.publish('offline')
    this.follow([])
    this.appState?.remove()
    clearInterval(this.timer)
  }

  private follow(channels: readonly string[]) {
    for (const subscription of this.subscriptions) subscription.remove()
    this.subscriptions = channels.map((channel) => pubsub.subscribe(channel, this.onPayload))
  }

  private publish(event: PresenceEvent) {
    if (!this.props.shouldPublishOnlineEvent) return
    for (const channel of this.props.channels) pubsub.publish(channel, { event })
  }

  /** An anonymous person's channel carries their news as well. */
  private onPayload = ({ event }: PresencePayload) => {
    if (event === OnlineEventListener.EVENT_ONLINE || event === OnlineEventListener.EVENT_OFFLINE)
      this.props.onEventReceived?.(event)
  }

  private onAppStateChange = (state: AppStateName) => {
    if (state === 'active') this.publish('online')
    if (state === 'background') this.publish('offline')
  }

  /**
   * Stores when I was last here, but not at the start: the date of the last run is still needed then, to count new
   * messages.
   */
  private onMinute = () => {
    if (AppState.currentState !== 'active') return
    ping()
    inBackground(() => storage.setStorageLastActiveDate(new Date()))
  }

  override render() {
    return null
  }
}
