import { Component } from 'react'
import { StyleSheet } from 'react-native'
import { changeImageAutoDownloadSetting } from '../data/appLevel/appAction'
import type { ScreenProps } from '../navigation/screenProps'
import { IMAGE_AUTO_DOWNLOAD_OPTIONS } from '../store/appLevel/deviceSettings'
import { type ConnectedProps, connectTo } from '../store/connect'
import { inBackground } from '../store/inBackground'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_SCREENS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Button } from '../ui/buttons/Button'
import { Page } from '../ui/pages/Page'
import type { PickerItem } from '../ui/pages/PickerViewPage'
import { SettingsGroup, SettingsList, settingsCard } from './SettingsItem'
import { settingsAction } from './settingsAction'

const connector = connectTo(({ app }) => ({ choice: app.imageAutoDownloadSetting }), {
  settingsAction,
  trackEventAction,
  actions: { changeImageAutoDownloadSetting },
})

const optionOf = ({ key }: PickerItem) => IMAGE_AUTO_DOWNLOAD_OPTIONS.find((it) => it === key) ?? 'Never'

class DataUsage extends Component<ConnectedProps<typeof connector> & ScreenProps<'DataUsageSettingPage'>> {
  override componentDidMount() {
    this.props.trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_DATA_USAGE_SETTINGS)
  }

  private onImagesPress = () =>
    this.props.navigationAction.push(PAGE_NAMES.PICKER_VIEW_PAGE, {
      mfKeyTitle: 'page.image_auto_download_settings.title',
      items: IMAGE_AUTO_DOWNLOAD_OPTIONS.map((key) => ({ key })),
      selectedKey: this.props.choice,
      getMFPropsForItem: ({ item }) => ({ mfKey: `image_auto_download_options.${optionOf(item)}` }),
      onItemPress: ({ item }) =>
        inBackground(() => this.props.actions.changeImageAutoDownloadSetting(optionOf(item))),
    })

  override render() {
    return (
      <Page mfKeyTitle="page.data_usage_settings.title">
        <SettingsList>
          <SettingsGroup
            mfKeyHeader="page.data_usage_settings.label.media_auto_download"
            rows={[
              {
                mfKey: 'page.data_usage_settings.label.images',
                optionMfKey: `image_auto_download_options.${this.props.choice}`,
                onPress: this.onImagesPress,
              },
            ]}
          />
          <Button
            kind="text"
            mfKey="page.data_usage_settings.label.clear_cache"
            style={styles.clear}
            onPress={() => this.props.settingsAction.clearCaches()}
          />
        </SettingsList>
      </Page>
    )
  }
}

export const DataUsageSettingPage = connector(DataUsage)

const styles = StyleSheet.create({ clear: { ...settingsCard, borderRadius: 0 } })
