import { changeTab, resetTabRouteStack } from '../navigation/navigationAction'
import type { Thunk } from '../store/action'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

/** Shows the groups page over the home feed, with my own groups first, so that a new one is in sight. */
export const showGroupLanding = (): Thunk => (dispatch) => {
  const { FEED_PAGE, GROUP_TAB_PAGE } = PAGE_NAMES
  dispatch(changeTab(FEED_PAGE))
  dispatch(
    resetTabRouteStack(FEED_PAGE, [
      { routeName: FEED_PAGE },
      { routeName: GROUP_TAB_PAGE, routeProps: { isMineFirst: true } },
    ]),
  )
}
