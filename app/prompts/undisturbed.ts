import { getIsModalShown } from '../navigation/navigation'
import { type RootState, store } from '../store/currentStore'
import { getMyTypelessId, isLoggedIn } from '../store/currentUser'

/** One dialog may lead to the next, as a declined login does to the question for a name. */
const PAUSE_MS = 500

/** Dialogs, and pages with entries or work that must not be left, hold the back button. */
const isBusy = (state: RootState) =>
  getIsModalShown(state) || state.backButton.handlers.some(({ isWayBack }) => !isWayBack)

const until = (isFree: () => boolean) =>
  new Promise<void>((resolve) => {
    const stop = store.subscribe(() => {
      if (!isFree()) return
      stop()
      resolve()
    })
  })

const accountOf = (state: RootState) => (isLoggedIn(state) ? getMyTypelessId(state) : null)

/**
 * For what the person has not asked for at this moment: waits until no dialog and no modal has their attention.
 * The work is dropped if an account has made way for another by then. A visitor who logs in stays the same person.
 * `isUnfit` names further moments that it would disturb.
 */
export async function whenUndisturbed<Result>(
  work: () => Result,
  isUnfit: (state: RootState) => boolean = () => false,
): Promise<Awaited<Result> | undefined> {
  const account = accountOf(store.getState())
  const isFree = () => !isBusy(store.getState()) && !isUnfit(store.getState())
  while (!isFree()) {
    await until(isFree)
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
  }
  return account === null || account === accountOf(store.getState()) ? await work() : undefined
}
