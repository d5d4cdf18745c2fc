// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAppStore } from '../shell/createAppStore'
import { SaveButton } from './SaveButton'

beforeEach(() => void createAppStore())
afterEach(cleanup)

function pressSave({ isInFront = true } = {}) {
  const pop = vi.fn()
  let settle = (_isSaved: boolean) => {}
  const onSave = vi.fn(
    () =>
      new Promise<void>((resolve, reject) => {
        settle = (isSaved) => (isSaved ? resolve() : reject(new Error('Refused')))
      }),
  )
  const page = { isInFront: () => isInFront, navigationAction: { pop } }
  render(<SaveButton mfKey="verb.save" screen={page} onSave={onSave} />)
  const press = () => fireEvent.click(screen.getByRole('button'))
  press()
  return { pop, onSave, press, answer: (isSaved: boolean) => act(async () => settle(isSaved)) }
}

test('it saves and goes back once, and may be tried again only after a failure', async () => {
  const { pop, onSave, press, answer } = pressSave()
  press()
  await answer(false)
  expect([onSave.mock.calls.length, pop.mock.calls.length]).toEqual([1, 0])
  press()
  await answer(true)
  press()
  expect([onSave.mock.calls.length, pop.mock.calls.length]).toEqual([2, 1])
})

test('a screen that was covered or closed meanwhile closes no other', async () => {
  const { pop, answer } = pressSave({ isInFront: false })
  await answer(true)
  expect(pop).not.toHaveBeenCalled()
})
