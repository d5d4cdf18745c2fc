// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAppStore } from '../shell/createAppStore'
import { SaveButton } from './SaveButton'

beforeEach(() => void createAppStore())
afterEach(cleanup)

function pressSave() {
  const pop = vi.fn()
  let settle = (_isSaved: boolean) => {}
  const onSave = vi.fn(
    () =>
      new Promise<void>((resolve, reject) => {
        settle = (isSaved) => (isSaved ? resolve() : reject(new Error('Refused')))
      }),
  )
  const button = (isScreenActive: boolean) => (
    <SaveButton mfKey="verb.save" screen={{ isScreenActive, navigationAction: { pop } }} onSave={onSave} />
  )
  const view = render(button(true))
  const press = () => fireEvent.click(screen.getByRole('button'))
  press()
  const ways = { covered: () => view.rerender(button(false)), closed: view.unmount }
  return { pop, onSave, press, ways, answer: (isSaved: boolean) => act(async () => settle(isSaved)) }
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

test.each(['covered', 'closed'] as const)('a screen that was %s meanwhile closes no other', async (way) => {
  const { pop, ways, answer } = pressSave()
  ways[way]()
  await answer(true)
  expect(pop).not.toHaveBeenCalled()
})
