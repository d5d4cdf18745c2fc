import { expect, test } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { action } from '../action'
import { ActionTypes } from '../actionTypes'
import { device } from './device'

test.each([
  [390, 844, 'PORTRAIT', 'LANDSCAPE', { width: 480, height: 390 }],
  [390, 844, 'PORTRAIT', 'PORTRAIT', { width: 390, height: 844 }],
  [900, 480, 'LANDSCAPE', 'PORTRAIT', { width: 480, height: 900 }],
  [480, 900, 'LANDSCAPE', 'LANDSCAPE', { width: 480, height: 900 }],
  [1280, 400, 'PORTRAIT', 'PORTRAIT', { width: 480, height: 400 }],
] as const)(
  'a window of %i × %i, opened in %s, leaves the app in %s %j',
  (width, height, opened, orientation, size) => {
    installTestDevice({ window: { width, height }, browser: { orientation: opened, maxWidth: 480 } })
    const turn = action(ActionTypes.DEVICE_ORIENTATION_CHANGED, { orientation })
    expect(device(undefined, turn)).toMatchObject(size)
  },
)
