import { useEffect, useRef } from 'react'
import { NOTIFICATION_SWITCHES, type NotificationSwitch } from '../../contract/people/peopleRecords'
import { PermissionModule } from '../../device/phone/permissions'
import { IntercomModule } from '../../device/reports/tracking'
import { updateWithAttributes } from '../account/me/ownRecords'
import { aUserAction } from '../account/me/userAction'
import type { ScreenProps } from '../navigation/screenProps'
import { permissionAction } from '../store/appLevel/permissionAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { inBackground } from '../store/inBackground'
import { pressed } from '../store/pressed'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_SCREENS } from '../store/tracking/trackingEvents'
import { Page } from '../ui/pages/Page'
import {
  ABOUT_FRIENDS,
  FOR_EVERYBODY,
  NEEDING_CONTACTS,
  REMINDERS,
  type SwitchLabels,
} from './notificationSwitches'
import { SettingsGroup, SettingsList } from './SettingsItem'
import { useSavedAtOnce } from './useSavedAtOnce'

const connector = connectTo(
  ({ privUser, anonymousUser, permission }) => ({
    loggedIn: privUser.loggedIn,
    owner: privUser.loggedIn ? privUser : anonymousUser,
    mayReadContacts: permission.contact === PermissionModule.PERMISSION_GRANTED,
  }),
  { aUserAction, permissionAction, trackEventAction, actions: { updateWithAttributes } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'PushNotificationSettingsPage'>

/** A switch that was never set is on. */
const switchesOf = (owner: Partial<Record<NotificationSwitch, boolean | null>>) =>
  Object.fromEntries(NOTIFICATION_SWITCHES.map((name) => [name, owner[name] !== false]))

function NotificationSettings(props: Props) {
  const { loggedIn, mayReadContacts, aUserAction, trackEventAction } = props
  const [switches, change] = useSavedAtOnce(switchesOf(props.owner), async (changed) => {
    await (loggedIn ? props.actions : aUserAction).updateWithAttributes(changed)
    if ('general_tolvane_announcements' in changed)
      inBackground(() => IntercomModule.updateUserWithCustomAttributes(changed))
  })
  const waitingForContacts = useRef<NotificationSwitch>(null)

  useEffect(() => {
    trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_PUSH_NOTIFICATION_SETTINGS)
  }, [trackEventAction])

  // An empty save, since only the reply to a save tells what an anonymous person chose in an earlier run.
  useEffect(() => {
    if (!loggedIn) inBackground(() => aUserAction.updateWithAttributes({}))
  }, [loggedIn, aUserAction])

  useEffect(() => {
    const name = waitingForContacts.current
    if (!name || !mayReadContacts) return
    waitingForContacts.current = null
    pressed(change({ [name]: true }))
  })

  function askForContacts(name: NotificationSwitch) {
    waitingForContacts.current = name
    props.permissionAction.requestContactPermission({
      mfKeyTitle: 'permission.contact.title.tolvane_friends',
      mfKeyContent: 'permission.contact.content.tolvane_friends',
    })
  }

  // Without the contacts the switch is the way to allow them, whatever is stored.
  const rowsOf = (labels: SwitchLabels, isPermitted = true) =>
    labels.map(([name, label]) => ({
      mfKey: `page.push_notification_settings.label.${label}` as const,
      checked: isPermitted && Boolean(switches[name]),
      onCheck: (isOn: boolean) => (isPermitted || !isOn ? change({ [name]: isOn }) : askForContacts(name)),
    }))

  return (
    <Page mfKeyTitle="page.push_notification_settings.title">
      <SettingsList>
        <SettingsGroup
          rows={[
            ...rowsOf(FOR_EVERYBODY),
            ...(loggedIn ? [...rowsOf(NEEDING_CONTACTS, mayReadContacts), ...rowsOf(ABOUT_FRIENDS)] : []),
          ]}
        />
        {loggedIn &&
          REMINDERS.map(({ way, icon, labels }) => (
            <SettingsGroup
              key={way}
              headerIcon={icon}
              mfKeyHeader={`page.push_notification_settings.header.${way}_reminder`}
              mfKeyFooter={`page.push_notification_settings.footer.${way}_reminder`}
              rows={rowsOf(labels)}
            />
          ))}
      </SettingsList>
    </Page>
  )
}

export const PushNotificationSettingsPage = connector(NotificationSettings)
