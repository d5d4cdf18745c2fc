// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { onBackPress } from '../../shell/frame/backPress'
import { CommentDialog } from './CommentDialog'
import { type DialogOptions, TolvaneDialog } from './TolvaneDialog'

afterEach(cleanup)

function mountHost() {
  const device = installTestDevice()
  const store = createAppStore()
  render(
    <TolvaneDialog>
      <button type="button">app</button>
    </TolvaneDialog>,
  )
  return { device, store }
}

/** An animation that ends when the test says so. */
function heldAnimation() {
  let onEnd: ((result: { finished: boolean }) => void) | undefined
  const end = (finished: boolean) => {
    onEnd?.({ finished })
    onEnd = undefined
  }
  const start = (callback?: typeof onEnd) => {
    onEnd = callback
  }
  return { create: () => ({ start, stop: () => end(false) }), finish: () => act(async () => end(true)) }
}

async function show(name: string, options?: Partial<DialogOptions>) {
  const [entry, exit] = [heldAnimation(), heldAnimation()]
  const isAccepted = await act(async () =>
    TolvaneDialog.show({
      renderDialog: () => <p>{name}</p>,
      createShowAnimation: entry.create,
      createDismissAnimation: exit.create,
      ...options,
    }),
  )
  return { isAccepted, entry, exit }
}

const drawn = () => screen.queryByRole('dialog', { hidden: true })?.textContent
const startDismiss = () => act(async () => void TolvaneDialog.dismiss())
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })))

test('a dialog is turned away while another enters, replaces one that stands and follows one that leaves', async () => {
  const { store } = mountHost()
  const [onForceDismissByOther, onCancel] = [vi.fn(), vi.fn()]
  const first = await show('first', { onForceDismissByOther, onCancel })
  expect([(await show('too early')).isAccepted, drawn()]).toEqual([false, 'first'])

  await first.entry.finish()
  const second = await show('second')
  expect(drawn()).toBe('second')
  expect(onForceDismissByOther).toHaveBeenCalledOnce()
  expect(onCancel).not.toHaveBeenCalled()

  await startDismiss()
  const third = await show('third')
  expect([third.isAccepted, (await show('too late')).isAccepted, drawn()]).toEqual([true, false, 'second'])
  await second.exit.finish()
  expect(drawn()).toBe('third')

  await startDismiss()
  await third.exit.finish()
  expect([drawn(), store.getState().backButton.handlers]).toEqual([undefined, []])
})

const WAYS_OUT: Record<string, (host: ReturnType<typeof mountHost>) => unknown> = {
  'the back button': ({ store }) => expect(store.dispatch(onBackPress())).toBe(true),
  Escape: () => fireEvent.keyDown(document.body, { key: 'Escape' }),
  'a tap beside it': () => fireEvent.click(screen.getByTestId('backdrop')),
}

test.each(Object.entries(WAYS_OUT))('%s cancels once, unless the dialog forbids it', async (_name, leave) => {
  const host = mountHost()
  const told: string[] = []
  const callbacks = {
    onCancel: () => told.push('cancel'),
    onDismissAnimationDidEnd: () => told.push('left'),
    onCancelDismissed: () => told.push('cancelled and left'),
  }
  await (await show('stubborn', { ...callbacks, noDismiss: true })).entry.finish()
  await act(async () => leave(host))
  expect([drawn(), told]).toEqual(['stubborn', []])

  const { exit } = await show('willing', callbacks)
  await act(async () => leave(host))
  await act(TolvaneDialog.cancel)
  expect(told).toEqual(['cancel'])
  await exit.finish()
  expect([drawn(), told]).toEqual([undefined, ['cancel', 'left', 'cancelled and left']])
})

test('work that waits for interactions finds the host free for its own dialog', async () => {
  mountHost()
  const { exit } = await show('login')
  await startDismiss()
  const parked = runAfterInteractions(() => TolvaneDialog.show({ renderDialog: () => <p>next</p> }))
  await new Promise((resolve) => setTimeout(resolve, 20))
  await exit.finish()
  expect(await act(() => parked)).toBe(true)
})

test('a dummy animation frees the host before the real one has settled', async () => {
  mountHost()
  const [dummy, onDismissAnimationDidEnd] = [heldAnimation(), vi.fn()]
  const { exit } = await show('slow', { createDummyEndAnimation: dummy.create, onDismissAnimationDidEnd })
  await startDismiss()
  await dummy.finish()
  await show('next')
  expect(onDismissAnimationDidEnd).not.toHaveBeenCalled()
  await exit.finish()
  expect(onDismissAnimationDidEnd).toHaveBeenCalledOnce()
  expect(drawn()).toBe('next')
})

test('the app is out of reach under a dialog and gets the focus back', async () => {
  mountHost()
  const button = screen.getByText('app')
  button.focus()
  await show('dialog')
  expect(button.closest('[inert]')).not.toBeNull()
  expect(document.activeElement).toBe(screen.getByRole('dialog'))
  await startDismiss()
  expect(button.closest('[inert]')).toBeNull()
  expect(document.activeElement).toBe(button)
})

test('a comment that is demanded must not be empty', async () => {
  const { device } = mountHost()
  const onPressPositiveButton = vi.fn()
  const texts = { mfKeyTitle: 'noun.help', mfKeyPositive: 'verb.send', mfKeyNegative: 'verb.cancel' } as const
  await act(async () =>
    CommentDialog.show({ ...texts, keptAs: 'help', mandatoryComment: true, onPressPositiveButton }),
  )
  await press('Send')
  expect(device.dialogs()).toMatchObject([{ message: 'Please write something to process' }])

  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Spam' } })
  await press('Send')
  expect(onPressPositiveButton.mock.calls).toEqual([['Spam']])
  await expect.poll(drawn).toBeUndefined()
})
