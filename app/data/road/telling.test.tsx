// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { DialogModule } from '../../../device/overlays/dialogs'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import type { Dispatch } from '../../store/action'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { alertAction } from '../../store/alerts/alertAction'
import { Touchable } from '../../ui/Touchable'
import { connectionFailure } from './requestFailure'
import { watchPresses } from './telling'

const callback = () => Promise.reject(connectionFailure('The connection failed'))
const choice = { mfKey: 'adverb.yes', callback } as const

test.each<[string, (dispatch: Dispatch) => void]>([
  [
    'a control',
    () => {
      render(<Touchable accessibilityLabel="Save" onPress={callback} />)
      fireEvent.click(screen.getByRole('button'))
    },
  ],
  ['the button of an alert', (dispatch) => dispatch(alertAction.two({ positive: choice }))],
  ['the row of a sheet', (dispatch) => dispatch(actionSheetAction.show({ items: [choice] }))],
])('what %s has begun in vain is told', async (_, press) => {
  installTestDevice({ os: 'android' })
  const store = createAppStore()
  onTestFinished(watchPresses(store))
  onTestFinished(() => void vi.restoreAllMocks())
  vi.spyOn(DialogModule, 'alert').mockImplementation((_, answer) => answer?.(DialogModule.buttonPositive))
  vi.spyOn(DialogModule, 'show').mockImplementation((_, answer) => answer('itemsCallbackSingleChoice', 0))
  const told = vi.spyOn(alertAction, 'ok')
  press(store.dispatch)
  await expect
    .poll(() => told.mock.calls)
    .toMatchObject([[{ mfKeyContent: 'app.alert.content.device_offline' }]])
})
