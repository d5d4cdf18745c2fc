// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { installTestDevice } from '../testing'
import { afterTap, DeviceOverlay, DialogModule, SystemAlert } from './dialogs'

afterEach(cleanup)

const pressKey = (key: string) => fireEvent.keyDown(document.activeElement ?? document.body, { key })

test('an alert takes the focus, keeps it, and gives it back when Escape closes it', () => {
  installTestDevice()
  render(
    <>
      <input />
      <DeviceOverlay />
    </>,
  )
  const answer = vi.fn()
  screen.getByRole('textbox').focus()
  act(() => DialogModule.alert({ title: 'Leave?', buttonNegative: 'No', buttonPositive: 'Yes' }, answer))
  expect(document.activeElement).toBe(screen.getByRole('alertdialog', { name: 'Leave?' }))

  for (const expected of ['No', 'Yes', 'No']) {
    pressKey('Tab')
    expect(document.activeElement?.textContent).toBe(expected)
  }
  pressKey('Escape')
  expect(answer.mock.calls).toEqual([[DialogModule.dismissed]])
  expect(document.activeElement).toBe(screen.getByRole('textbox'))
})

test('only the topmost alert hears "back", and it closes before the work of its button runs', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const device = installTestDevice()
  const pressBack = () => {
    vi.advanceTimersByTime(500)
    return device.back()
  }
  const openWhenPressed: number[] = []
  DialogModule.alert({ title: 'Below' })
  SystemAlert.alert('Not cancelable', null, [
    { text: 'OK', onPress: () => openWhenPressed.push(device.dialogs().length) },
  ])

  expect(pressBack()).toBe(true)
  device.press('OK')
  expect(openWhenPressed).toEqual([1])
  expect([pressBack(), pressBack()]).toEqual([true, false])
})

test('a list of the values of a setting tells which one holds', () => {
  installTestDevice()
  render(<DeviceOverlay />)
  act(() => DialogModule.show({ title: 'Sort by', items: ['Nearest', 'Cheapest'], chosen: 1 }, () => {}))
  expect(screen.getByRole('radio', { checked: true }).textContent).toBe('Cheapest')
  screen.getByRole('radio', { name: 'Nearest', checked: false })
})

test.each([
  ['verb.continue', 'done'],
  ['verb.cancel', undefined],
])('work that the browser refuses is offered again: %s', async (button, expected) => {
  const device = installTestDevice()
  const work = vi
    .fn()
    .mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
    .mockResolvedValue('done')
  const result = afterTap(work)
  await expect.poll(device.dialogs).toHaveLength(1)
  device.press(button)
  expect(await result).toBe(expected)
})
