import { Component } from 'react'
import { CloseAccountDialog } from '../account/session/CloseAccountDialog'
import { confirmLogout } from '../account/session/confirmLogout'
import { logout } from '../account/session/logout'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Page } from '../ui/pages/Page'
import { SettingsGroup, SettingsList } from './SettingsItem'
import { settingsAction } from './settingsAction'

const connector = connectTo(
  ({ privUser }) => ({ loggedIn: privUser.loggedIn, hasPassword: privUser.loginChannels.includes('email') }),
  { settingsAction, actions: { confirmLogout, logout } },
)

class AccountSettings extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'AccountSettingsPage'>
> {
  private onEditPress = () => this.props.navigationAction.push(PAGE_NAMES.EDIT_PROFILE_PAGE)

  private renderWaysOut() {
    const { actions } = this.props
    return (
      <SettingsGroup
        rows={[
          {
            mfKey: 'verb.logout',
            isMuted: true,
            onPress: () => actions.confirmLogout(actions.logout),
          },
          {
            mfKey: 'page.settings.label.deactivate_account',
            isMuted: true,
            onPress: () => CloseAccountDialog.show({ dialogType: 'deactivate-acc' }),
          },
          {
            mfKey: 'page.settings.label.close_account',
            isMuted: true,
            onPress: () => CloseAccountDialog.show({ dialogType: 'close-acc-step1' }),
          },
        ]}
      />
    )
  }

  override render() {
    const { loggedIn, hasPassword, navigationAction, settingsAction } = this.props
    return (
      <Page mfKeyTitle="page.account_settings.title">
        <SettingsList>
          <SettingsGroup
            rows={[
              { mfKey: 'page.settings.label.contact_us', onPress: settingsAction.contactSupport },
              {
                mfKey: 'page.tell_us_how_to_improve.title',
                onPress: settingsAction.gotoTellUsHowToImprovePage,
              },
            ]}
          />
          <SettingsGroup
            rows={[
              loggedIn && { mfKey: 'page.settings.label.edit_my_shop', onPress: this.onEditPress },
              loggedIn && { mfKey: 'page.settings.label.change_email_address', onPress: this.onEditPress },
              loggedIn &&
                hasPassword && {
                  mfKey: 'page.settings.label.change_password',
                  onPress: () => navigationAction.push(PAGE_NAMES.CHANGE_PASSWORD_PAGE),
                },
              { mfKey: 'page.settings.label.clear_app_cache', onPress: settingsAction.clearCaches },
              {
                mfKey: 'page.settings.label.push_notifications',
                onPress: () => navigationAction.push(PAGE_NAMES.PUSH_NOTIFICATION_SETTINGS_PAGE),
              },
            ]}
          />
          {loggedIn && this.renderWaysOut()}
        </SettingsList>
      </Page>
    )
  }
}

export const AccountSettingsPage = connector(AccountSettings)
