import { Component } from 'react'
import type { StyleProp, TextStyle } from 'react-native'
import { type TypedId, typeless } from '../../../contract/values'
import { AppState } from '../../../device/phone/appState'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { ActiveTimeText } from './ActiveTimeText'
import { queryTolvaneUserLastActiveDiff, updateTolvaneUserLastActiveDiff } from './lastActive'
import { OnlineEventListener, PRESENCE_INTERVAL_MS, type PresenceEvent } from './OnlineEventListener'

interface OwnProps {
  /** To show another person, mount the component anew with another `key`. */
  tolvaneUserTypedId: TypedId<'tolvane_user'>
  /** A longer absence is not shown. */
  maxSeconds?: number
  style?: StyleProp<TextStyle>
}

const connector = connectTo(
  (state, { tolvaneUserTypedId }: OwnProps) => {
    const person = getEntity(state, 'tolvane_user', tolvaneUserTypedId)
    const hasLeft = person?.disabled || person?.is_shutdown
    return {
      seconds: hasLeft ? undefined : state.activeTime.tolvaneUserLastActiveDiffMap[tolvaneUserTypedId],
    }
  },
  { profileAction: { queryTolvaneUserLastActiveDiff, updateTolvaneUserLastActiveDiff } },
)

class Presence extends Component<OwnProps & ConnectedProps<typeof connector>> {
  private firstQuery?: { cancel(): void }
  private timer?: ReturnType<typeof setInterval>

  override componentDidMount() {
    this.firstQuery = runAfterInteractions(this.query)
    this.restartTimer()
  }

  override componentWillUnmount() {
    this.firstQuery?.cancel()
    clearInterval(this.timer)
  }

  private restartTimer() {
    clearInterval(this.timer)
    this.timer = setInterval(this.query, PRESENCE_INTERVAL_MS)
  }

  private query = () => {
    const { profileAction, tolvaneUserTypedId } = this.props
    if (AppState.currentState !== 'active') return
    inBackground(() => profileAction.queryTolvaneUserLastActiveDiff(tolvaneUserTypedId))
  }

  private onEvent = (name: PresenceEvent) => {
    const { profileAction, tolvaneUserTypedId } = this.props
    profileAction.updateTolvaneUserLastActiveDiff(tolvaneUserTypedId, name === 'online' ? 1 : -1)
    this.restartTimer()
  }

  override render() {
    const { tolvaneUserTypedId, seconds, maxSeconds = Infinity, style } = this.props
    return (
      <>
        <OnlineEventListener channels={[typeless(tolvaneUserTypedId)]} onEventReceived={this.onEvent} />
        {seconds !== undefined && seconds <= maxSeconds && (
          <ActiveTimeText seconds={seconds} numberOfLines={1} allowFontScaling={false} style={style} />
        )}
      </>
    )
  }
}

/** When another person was last here, kept current by their presence events and by asking every minute. */
export const LiveActiveTime = connector(Presence)
