import type { Component } from 'react'
import { alertUnlessTold } from '../data/road/telling'
import type { AlertText } from '../store/alerts/alertAction'
import { store } from '../store/currentStore'

/** Not in the state: a second press in the same tick must already see it. */
const busy = new WeakSet<object>()

/** Does what a press asks for, once at a time. The screen shows `isBusy` meanwhile; a refusal is told in these words. */
export async function whileBusy(
  screen: Component<object, { isBusy: boolean }>,
  work: () => Promise<unknown>,
  wordsFor?: (failure: unknown) => AlertText,
): Promise<void> {
  if (busy.has(screen)) return
  busy.add(screen)
  screen.setState({ isBusy: true })
  try {
    await work()
  } catch (failure) {
    store.dispatch(alertUnlessTold(failure, wordsFor?.(failure)))
  } finally {
    busy.delete(screen)
    screen.setState({ isBusy: false })
  }
}
