// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { overlay } from '../../../device/overlays/overlayState'
import { installTestDevice } from '../../../device/testing'
import { dismissModal, presentModalStack } from '../../navigation/navigationAction'
import type { RouteDescription } from '../../navigation/routes'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { CommentDialog } from '../../ui/dialogs/CommentDialog'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { UnsavedEntries } from '../../ui/forms/UnsavedEntries'
import { createAppStore } from '../createAppStore'
import { afterForms } from './afterForms'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

function start() {
  vi.useFakeTimers()
  installTestDevice()
  render(<TolvaneDialog />)
  return createAppStore()
}

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

const newGroup: RouteDescription = { routeName: 'NewGroupPage' }
const invitations: RouteDescription = {
  routeName: 'GroupInvitePage',
  routeProps: { groupTypedId: 'group/g' },
}
const posted: RouteDescription = {
  routeName: 'SellItemSuccessPage',
  routeProps: { productTypedId: 'product/p' },
}

test.each<[waits: boolean, modal: RouteDescription[]]>([
  [true, [newGroup]],
  [false, [newGroup, invitations]],
  [true, [{ routeName: 'SellItemPage' }]],
  [false, [{ routeName: 'SellItemPage' }, posted]],
  [true, [{ routeName: 'FEED_EDIT_MUTUAL_AIDS_PAGE', routeProps: { mutualAid: null } }]],
  [false, [{ routeName: 'SettingsPage' }]],
])('what a tap leads to waits: %s, over %j', async (waits, modal) => {
  const { dispatch } = start()
  const opening = vi.fn(async () => true)
  dispatch(presentModalStack(modal))
  void dispatch(afterForms(opening))
  await pass(5000)
  expect(opening).toHaveBeenCalledTimes(waits ? 0 : 1)
  dispatch(dismissModal())
  await pass(5000)
  expect(opening).toHaveBeenCalledOnce()
})

test('what a tap leads to waits for a page that holds entries', async () => {
  const { dispatch } = start()
  const opening = vi.fn(async () => true)
  dispatch(presentModalStack([{ routeName: 'EmailLoginPage' }]))
  const page = render(<UnsavedEntries />)
  void dispatch(afterForms(opening))
  await pass(5000)
  expect(opening).not.toHaveBeenCalled()
  page.unmount()
  dispatch(dismissModal())
  await pass(5000)
  expect(opening).toHaveBeenCalledOnce()
})

test('what a tap leads to waits for a comment that is being written', async () => {
  const { dispatch } = start()
  const opening = vi.fn(async () => true)
  const texts = { mfKeyTitle: 'noun.help', mfKeyPositive: 'verb.send', mfKeyNegative: 'verb.cancel' } as const
  await act(async () => void CommentDialog.show({ ...texts, keptAs: 'help' }))
  await pass(1000)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'The wheel is' } })
  void dispatch(afterForms(opening))
  await pass(5000)
  expect(opening).not.toHaveBeenCalled()
  await act(async () => void TolvaneDialog.dismiss())
  await pass(5000)
  expect(opening).toHaveBeenCalledOnce()
})

test('an open dialog gives way first, and what it would lead to when cancelled does not follow', async () => {
  const { dispatch } = start()
  const [onCancel, onForceDismissByOther] = [vi.fn(), vi.fn()]
  await act(
    async () => void TolvaneDialog.show({ renderDialog: () => null, onCancel, onForceDismissByOther }),
  )
  await pass(1000)
  const wasOpen = dispatch(afterForms(async () => TolvaneDialog.canDismiss()))
  await pass(1000)
  expect(await wasOpen).toBe(false)
  expect(onForceDismissByOther).toHaveBeenCalledOnce()
  expect(onCancel).not.toHaveBeenCalled()
})

test('an open list of choices gives way too', async () => {
  const { dispatch } = start()
  dispatch(actionSheetAction.show({ items: [{ mfKey: 'verb.cancel' }] }))
  expect(overlay().shown.dialogs).toHaveLength(1)
  void dispatch(afterForms(async () => true))
  await pass(1000)
  expect(overlay().shown.dialogs).toEqual([])
})
