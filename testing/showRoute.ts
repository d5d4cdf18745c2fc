/** A node of React's tree. */
interface Fiber {
  return: Fiber | null
  child: Fiber | null
  memoizedProps?: {
    store?: { dispatch(action: object): void; getState(): { navigation: { transitionStackCount: number } } }
  }
}

const CALLBACK = '(a callback)'

/** Route parameters as text, for `showRoute`. */
export const textOfRoute = (params: object) =>
  JSON.stringify(params, (_, value) => (typeof value === 'function' ? CALLBACK : value))

/**
 * Puts a screen in front of the home feed, past the buttons that lead to it, and resolves once it has slid in. Runs
 * where the app does, so it holds all that it needs. The app has no door for this: the store is taken from React's
 * tree, of which `from` is any node.
 */
export async function showRoute({
  from,
  routeName,
  text,
}: {
  from: unknown
  routeName: string
  text: string
}) {
  let fiber = from as Fiber | null
  while (fiber?.return) fiber = fiber.return
  while (fiber && !fiber.memoizedProps?.store) fiber = fiber.child
  const store = fiber?.memoizedProps?.store
  if (!store) throw new Error('React has drawn no store')
  const params = JSON.parse(text, (_, value) => {
    if (value === '(a callback)') return () => {}
    return typeof value === 'string' && /^\d{4}-\d\d-\d\dT.*Z$/.test(value) ? new Date(value) : value
  })
  // Each time a new key: under the last one's the screen would not slide in.
  const modal = { key: `modal-${Date.now()}`, name: 'MODAL', routes: [{ key: routeName, routeName, params }] }
  for (const action of [
    { type: 'Navigation/CHANGE_TAB', payload: { tab: 'FeedPage' } },
    { type: 'Navigation/PRESENT_MODAL_STACK', payload: { modal } },
  ]) {
    store.dispatch(action)
    do await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
    while (store.getState().navigation.transitionStackCount > 0)
  }
}
