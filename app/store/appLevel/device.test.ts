import { expect, test, vi } from 'vitest'
import { deviceInformation } from '../../../device/phone/platform'
import { installTestDevice } from '../../../device/testing'
import { action } from '../action'
import { ActionTypes } from '../actionTypes'
import { device } from './device'

test('turned on its side, a browser’s window is no wider than the column, and turns back to its size', () => {
  installTestDevice({ window: { width: 390, height: 844 } })
  vi.spyOn(deviceInformation, 'maxWidth', 'get').mockReturnValue(480)
  const turn = (orientation: string) => action(ActionTypes.DEVICE_ORIENTATION_CHANGED, { orientation })
  const turned = device(undefined, turn('LANDSCAPE'))
  expect(turned).toMatchObject({ width: 480, height: 390 })
  expect(device(turned, turn('PORTRAIT'))).toMatchObject({ width: 390, height: 844 })
})
