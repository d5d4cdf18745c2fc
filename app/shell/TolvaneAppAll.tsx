import { PureComponent } from 'react'
import { keepLaterFiles } from '../../device/core/laterFiles'
import { ignore } from '../../device/core/settling'
import type { NotificationData } from '../../device/notifications/push'
import { deviceInfo } from '../../device/phone/platform'
import { runAfterInteractions } from '../../device/screen/interactions'
import { Layer } from '../../device/screen/layer'
import { isChangingAccount } from '../account/me/privUser'
import { OnlineEventListener } from '../people/presence/OnlineEventListener'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { BackButtonBlock } from '../ui/pages/BackButtonBlock'
import { LoadingOverlay } from '../ui/states/LoadingOverlay'
import { AppNavigator } from './frame/AppNavigator'
import { NotificationView } from './frame/NotificationView'
import { loadPages } from './laterPages'
import { afterForms } from './links/afterForms'
import { openOrTell } from './links/inboundLinks'
import { openNotification } from './links/notificationRouting'
import { logLaunch } from './start/launchLog'

const connector = connectTo(({ app, privUser }) => ({
  hasFirstScreen: app.initialSceneName !== null,
  isUnderSplash: !app.splashScreenDismissed,
  myTypelessId: privUser._id,
  isChangingAccount: isChangingAccount(privUser),
}))

type Props = ConnectedProps<typeof connector>

class AppRoot extends PureComponent<Props> {
  override componentDidMount() {
    if (this.props.hasFirstScreen) this.onFirstScreen()
  }

  override componentDidUpdate(before: Props) {
    if (this.props.hasFirstScreen && !before.hasFirstScreen) this.onFirstScreen()
  }

  private onFirstScreen() {
    logLaunch('TolvaneAppAll#firstScreenReady')
    // If this fails, the first page that is opened loads them again.
    runAfterInteractions(loadPages).catch(ignore).then(keepLaterFiles)
  }

  private onBannerPress = (data: NotificationData) =>
    store.dispatch(openOrTell(afterForms(openNotification(data))))

  override render() {
    const { hasFirstScreen, isUnderSplash, isChangingAccount, myTypelessId } = this.props
    if (!hasFirstScreen) return null
    return (
      <>
        <Layer inactive={isUnderSplash || isChangingAccount}>
          <AppNavigator />
          {deviceInfo.isIOS && <NotificationView onPress={this.onBannerPress} />}
        </Layer>
        {myTypelessId && (
          <OnlineEventListener
            key={myTypelessId}
            channels={[myTypelessId]}
            shouldStartPing
            shouldPublishOnlineEvent
          />
        )}
        {isChangingAccount && <LoadingOverlay />}
        {isChangingAccount && <BackButtonBlock />}
      </>
    )
  }
}

/** Draws the screens once the start has chosen the first. */
export const TolvaneAppAll = connector(AppRoot)
