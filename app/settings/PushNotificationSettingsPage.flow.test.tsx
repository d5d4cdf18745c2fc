// @vitest-environment jsdom

import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, expect, test } from 'vitest'
import { NOTIFICATION_SWITCHES } from '../../contract/people/peopleRecords'
import { startAppWithSession } from '../../testing/app/appSession'
import { intercept } from '../../testing/app/scriptedBackend'
import { records } from '../../testing/backstage'
import { gate } from '../../testing/gate'
import { registeredPerson } from '../../testing/people'
import { navigationAction } from '../navigation/navigationAction'
import { connectTo } from '../store/connect'
import { PushNotificationSettingsPage } from './PushNotificationSettingsPage'

afterEach(cleanup)

const Page = connectTo(null, { navigationAction })(PushNotificationSettingsPage)

const show = ({ store }: Awaited<ReturnType<typeof startAppWithSession>>) =>
  render(
    <Provider store={store}>
      <Page isScreenActive routeName="PushNotificationSettingsPage" setRouteParam={() => {}} />
    </Provider>,
  )

const positions = () =>
  screen.getAllByRole('switch').map((one) => one.getAttribute('aria-checked') === 'true')

test('an anonymous person finds their two switches as they left them in an earlier run', async () => {
  const app = await startAppWithSession()
  const me = { recordType: 'a_user', _id: app.getState().privUser._id ?? '' } as const
  await records.update(me, { new_item_notification_enabled: false })
  show(app)
  await expect.poll(positions).toEqual([true, false])

  fireEvent.click(screen.getByRole('switch', { name: 'Tolvane Support Announcements' }))
  expect(positions()).toEqual([false, false])
  await expect
    .poll(() => records.get('a_user', me._id))
    .toMatchObject({ general_tolvane_announcements: false })
})

test('a switch that is tapped twice ends where the second tap has left it, however late the first arrives', async () => {
  const person = await registeredPerson()
  const app = await startAppWithSession({ as: person })
  show(app)
  const { open: letThrough, opened } = gate()
  const saves: Promise<Response>[] = []
  intercept('new_item_notification_enabled', (_, send) => {
    const save = saves.length > 0 ? send() : opened.then(send)
    saves.push(save)
    return save
  })

  const name = { name: 'New items for sale nearby' }
  for (const isOn of [false, true]) {
    fireEvent.click(screen.getByRole('switch', name))
    expect(screen.getByRole('switch', { ...name, checked: isOn })).toBeDefined()
  }
  letThrough()
  await expect.poll(() => saves.length).toBe(2)
  await Promise.all(saves)
  expect(await records.get('priv_user', person.id)).toMatchObject({ new_item_notification_enabled: true })
})

test('only the switch about contacts asks for them, and then turns on; with it, every switch can be turned off', async () => {
  const person = await registeredPerson({
    account: {
      new_item_from_friends_notification_enabled: false,
      new_user_from_contact_notification_enabled: true,
    },
  })
  const app = await startAppWithSession({ as: person })
  const stored = () => records.get('priv_user', person.id)
  show(app)
  fireEvent.click(screen.getByRole('switch', { name: 'New item added by friend' }))
  await expect.poll(stored).toMatchObject({ new_item_from_friends_notification_enabled: true })
  fireEvent.click(screen.getByRole('switch', { name: 'Friends in contact book joined Tolvane' }))
  expect(positions().slice(0, 4)).toEqual([true, true, false, true])
  await app.answerAlert('Access Your Contacts', 'Allow')
  await expect.poll(stored).toMatchObject({ new_user_from_contact_notification_enabled: true })
  expect(positions()).toEqual(NOTIFICATION_SWITCHES.map(() => true))

  for (const one of screen.getAllByRole('switch')) fireEvent.click(one)
  await expect
    .poll(stored)
    .toMatchObject(Object.fromEntries(NOTIFICATION_SWITCHES.map((name) => [name, false])))
})
