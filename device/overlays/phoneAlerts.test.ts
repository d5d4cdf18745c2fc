import { Alert } from 'react-native'
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestDevice, type TestDevice } from '../testing'
import { openPhoneAlert } from './phoneAlerts'

const system = vi.spyOn(Alert, 'alert')
const shownTitles = () => system.mock.calls.map(([title]) => title)
const pressShown = () => system.mock.lastCall?.[2]?.[0]?.onPress?.()

let device: TestDevice
let answers: string[]
beforeEach(() => {
  device = installTestDevice()
  answers = []
  system.mockClear()
})

const open = (title: string) =>
  openPhoneAlert({
    title,
    cancelable: false,
    buttons: [{ text: 'OK', role: 'main', onPress: () => answers.push(title) }],
    onDismiss: () => answers.push(`${title} dismissed`),
  })

test('an alert that the system has thrown away for another comes back, and is answered once', () => {
  open('location')
  open('offline')
  system.mock.calls[0]?.[3]?.onDismiss?.()
  pressShown()
  pressShown()
  pressShown()

  expect(shownTitles()).toEqual(['location', 'offline', 'location'])
  expect(answers).toEqual(['offline', 'location'])
})

test('an alert that comes while the app is away waits for it, and the one that stands there is not opened again', () => {
  open('first')
  device.appState('background')
  device.appState('active')
  device.appState('background')
  open('upload failed')
  expect(shownTitles()).toEqual(['first'])
  device.appState('active')
  expect(shownTitles()).toEqual(['first', 'upload failed'])
  pressShown()
  expect([shownTitles().at(-1), answers]).toEqual(['first', ['upload failed']])
})
