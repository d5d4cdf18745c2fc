import type { Component } from 'react'
import { alertUnlessTold } from '../data/road/telling'
import type { AlertText } from '../store/alerts/alertAction'
import { store } from '../store/currentStore'

/** Not in the state: a second press in the same tick must already see it. */
const busy = new WeakSet<object>()

/**
 * Runs the work of a press, unless the screen is still busy with an earlier one. Meanwhile `flag` is true in the
 * screen's state. `words` tell of a failure that has none of its own.
 */
export async function whileBusy<Flag extends string>(
  screen: Component<object, Record<NoInfer<Flag>, boolean>>,
  flag: Flag,
  work: () => Promise<unknown>,
  words?: AlertText | ((failure: unknown) => AlertText),
): Promise<void> {
  if (busy.has(screen)) return
  const show = (isBusy: boolean) => screen.setState({ [flag]: isBusy } as Record<Flag, boolean>)
  busy.add(screen)
  show(true)
  try {
    await work()
  } catch (failure) {
    store.dispatch(alertUnlessTold(failure, typeof words === 'function' ? words(failure) : words))
  } finally {
    busy.delete(screen)
    show(false)
  }
}
