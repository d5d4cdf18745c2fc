import { useEffect } from 'react'
import { View } from 'react-native'
import { DM_CONTROLS, type PrivacySwitch } from '../../contract/people/peopleRecords'
import { updateWithAttributes } from '../account/me/ownRecords'
import { queryMyself } from '../account/session/session'
import { translate } from '../i18n/translate'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { OptionTickRow } from '../ui/forms/OptionTickRow'
import { Page } from '../ui/pages/Page'
import { SettingsGroup, SettingsList } from './SettingsItem'
import { useSavedAtOnce } from './useSavedAtOnce'

// What was never set shows as the back end treats it.
const connector = connectTo(
  ({ privUser }) =>
    ({
      notify_friends_about_my_new_item: privUser.notify_friends_about_my_new_item ?? true,
      hide_items_from_friends: privUser.hide_items_from_friends ?? false,
      dont_discover_me_by_phone_number: privUser.dont_discover_me_by_phone_number ?? true,
      receive_messages_and_offer_from_seller: privUser.receive_messages_and_offer_from_seller ?? false,
      dm_control: privUser.dm_control?.[0] ?? 'everyone',
    }) satisfies Record<PrivacySwitch | 'dm_control', unknown>,
  { actions: { queryMyself, updateWithAttributes } },
)

type Props = ConnectedProps<typeof connector>

function PrivacySettings(props: Props & ScreenProps<'PrivacySettingsPage'>) {
  const { actions, navigationAction } = props
  const [shown, change] = useSavedAtOnce<Omit<Props, 'actions'>>(props, actions.updateWithAttributes)
  useEffect(() => void actions.queryMyself(), [actions])

  return (
    <Page mfKeyTitle="page.privacy_settings.title">
      <SettingsList>
        <SettingsGroup
          rows={[
            {
              mfKey: 'page.privacy_settings.label.notify_tolvane_friends_about_my_new_items',
              checked: shown.notify_friends_about_my_new_item,
              onCheck: (isOn) => change({ notify_friends_about_my_new_item: isOn }),
            },
            {
              mfKey: 'page.privacy_settings.label.show_my_items_to_tolvane_friends',
              checked: !shown.hide_items_from_friends,
              onCheck: (isOn) => change({ hide_items_from_friends: !isOn }),
            },
            {
              mfKey: 'page.privacy_settings.label.let_others_find_me_using_my_mobile_number',
              mfKeyDescription:
                'page.privacy_settings.label.we_wont_show_your_mobile_number_to_other_dovezezod',
              checked: !shown.dont_discover_me_by_phone_number,
              onCheck: (isOn) => change({ dont_discover_me_by_phone_number: !isOn }),
            },
          ]}
        />
        <SettingsGroup
          rows={[
            {
              mfKey: 'page.settings.label.dm_control',
              optionMfKey: `dm_control_options.${shown.dm_control}`,
              onPress: () => navigationAction.push(PAGE_NAMES.DM_CONTROL_SETTING_PAGE),
            },
            {
              mfKey: 'page.privacy_settings.label.receive_messages_and_offer_from_seller',
              mfKeyDescription: 'page.privacy_settings.label.only_for_listings_you_may_be_interested_in',
              checked: shown.receive_messages_and_offer_from_seller,
              onCheck: (isOn) => change({ receive_messages_and_offer_from_seller: isOn }),
            },
          ]}
        />
      </SettingsList>
    </Page>
  )
}

function DMControlSetting({ dm_control, actions }: Props & ScreenProps<'DMControlSettingPage'>) {
  const [shown, change] = useSavedAtOnce({ dm_control }, actions.updateWithAttributes)
  return (
    <Page mfKeyTitle="page.dm_control_settings.title">
      <SettingsList>
        <View role="radiogroup" aria-label={translate('page.dm_control_settings.title')}>
          {DM_CONTROLS.map((option) => (
            <OptionTickRow
              key={option}
              mfKey={`dm_control_options.${option}`}
              option={option}
              selected={option === shown.dm_control}
              onPress={() => change({ dm_control: option })}
            />
          ))}
        </View>
      </SettingsList>
    </Page>
  )
}

export const PrivacySettingsPage = connector(PrivacySettings)
export const DMControlSettingPage = connector(DMControlSetting)
