import { Alert } from 'react-native'
import { expect, test, vi } from 'vitest'
import { openPhoneAlert } from './phoneAlerts'

test('an alert that the system has thrown away for another comes back, and is answered once', () => {
  const system = vi.spyOn(Alert, 'alert')
  const answers: string[] = []
  const open = (title: string) =>
    openPhoneAlert({
      title,
      cancelable: false,
      buttons: [{ text: 'OK', role: 'main', onPress: () => answers.push(title) }],
      onDismiss: () => answers.push(`${title} dismissed`),
    })
  const pressShown = () => system.mock.lastCall?.[2]?.[0]?.onPress?.()

  open('location')
  open('offline')
  system.mock.calls[0]?.[3]?.onDismiss?.()
  pressShown()
  pressShown()
  pressShown()

  expect(system.mock.calls.map(([title]) => title)).toEqual(['location', 'offline', 'location'])
  expect(answers).toEqual(['offline', 'location'])
})
