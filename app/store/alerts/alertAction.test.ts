import { afterEach, expect, test, vi } from 'vitest'
import { DialogModule, SystemActionSheet } from '../../../device/overlays/dialogs'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { actionSheetAction } from './actionSheetAction'
import { alertAction } from './alertAction'

afterEach(() => vi.restoreAllMocks())

test('on Android the slots fill from the right, and each runs the callback of the button it shows', () => {
  installTestDevice({ os: 'android' })
  const alert = vi
    .spyOn(DialogModule, 'alert')
    .mockImplementation((_config, answer) => answer?.(DialogModule.buttonNegative))
  const [neutral, positive] = [vi.fn(), vi.fn()]
  createAppStore().dispatch(
    alertAction.three({
      neutral: { mfKey: 'verb.cancel', callback: neutral },
      positive: { mfKey: 'verb.allow', callback: positive },
    }),
  )
  expect(alert.mock.calls[0]?.[0]).toEqual({
    title: '',
    message: '',
    cancelable: false,
    buttonNegative: 'Cancel',
    buttonPositive: 'Allow',
  })
  expect(neutral).toHaveBeenCalledOnce()
  expect(positive).not.toHaveBeenCalled()
})

test('on iOS a list shown twice ends with one "Cancel", which runs nothing', () => {
  installTestDevice({ os: 'ios' })
  const show = vi.spyOn(SystemActionSheet, 'show').mockImplementation((_sheet, choose) => choose(1))
  const callback = vi.fn()
  const sheet = actionSheetAction.show({ items: [{ mfKey: 'verb.allow', callback }] })
  const { dispatch } = createAppStore()
  dispatch(sheet)
  dispatch(sheet)
  expect(show.mock.lastCall?.[0]).toMatchObject({ options: ['Allow', 'Cancel'], cancelButtonIndex: 1 })
  expect(callback).not.toHaveBeenCalled()
})
