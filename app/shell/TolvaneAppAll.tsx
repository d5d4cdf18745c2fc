import { PureComponent } from 'react'
import { runAfterInteractions } from '../../device/interactions'
import { Layer } from '../../device/layer'
import { deviceInfo } from '../../device/platform'
import type { NotificationData } from '../../device/push'
import { ignore } from '../../device/settling'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { inBackground } from '../store/inBackground'
import { BackButtonBlock } from '../ui/BackButtonBlock'
import { LoadingOverlay } from '../ui/LoadingOverlay'
import { AppNavigator } from './AppNavigator'
import { loadPages } from './laterPages'
import { logLaunch } from './launchLog'
import { NotificationView } from './NotificationView'
import { openNotification } from './notificationRouting'
import { startUp } from './startUp'

const connector = connectTo(({ app, privUser }) => ({
  hasFirstScreen: app.initialSceneName !== null,
  isUnderSplash: !app.splashScreenDismissed,
  isChangingAccount:
    privUser.isLogginInWithSocial ||
    privUser.isDeactivating ||
    privUser.isRequestingCloseAccount ||
    privUser.isLoggingOut,
}))

type Props = ConnectedProps<typeof connector>

class AppRoot extends PureComponent<Props> {
  private life = new AbortController()

  override componentDidMount() {
    void startUp(store, this.life.signal)
  }

  override componentDidUpdate(before: Props) {
    if (before.hasFirstScreen || !this.props.hasFirstScreen) return
    logLaunch('TolvaneAppAll#firstScreenReady')
    // After a failure the first page that is missed asks again.
    runAfterInteractions(loadPages).catch(ignore)
  }

  override componentWillUnmount() {
    this.life.abort()
  }

  private onBannerPress = (data: NotificationData) =>
    inBackground(() => store.dispatch(openNotification(data)))

  override render() {
    const { hasFirstScreen, isUnderSplash, isChangingAccount } = this.props
    if (!hasFirstScreen) return null
    return (
      <>
        <Layer inactive={isUnderSplash || isChangingAccount}>
          <AppNavigator />
          {deviceInfo.isIOS && <NotificationView onPress={this.onBannerPress} />}
        </Layer>
        {isChangingAccount && <LoadingOverlay />}
        {isChangingAccount && <BackButtonBlock />}
      </>
    )
  }
}

/** The app's root: it starts the app, and draws the screens once the first is chosen. */
export const TolvaneAppAll = connector(AppRoot)
