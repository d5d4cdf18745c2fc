import { Keyboard } from '../../device/screen/keyboard'
import { action, type PlainAction, type Thunk } from '../store/action'
import type { Bound } from '../store/connect'
import { PAGE_NAMES, type RouteName } from '../store/vocabulary/routeNames'
import { getIsModalShown, type Modal, NavigationTypes, type Stack } from './navigation'
import {
  makeRoute,
  newRouteKey,
  type ParamsArgument,
  type RouteDescription,
  TABS,
  type TabName,
} from './routes'

export interface NavigationOptions {
  doNotDismissKeyboard?: boolean
  doNotCloseDrawer?: boolean
}

type RouteArguments<Name extends RouteName> = ParamsArgument<Name, [options?: NavigationOptions]>

export const openDrawer = () => action(NavigationTypes.SET_DRAWER, { isOpen: true })
export const closeDrawer = () => action(NavigationTypes.SET_DRAWER, { isOpen: false })

/** Changes the screen. The keyboard and the drawer are closed, since they belong to the one that is left. */
const go =
  (change: PlainAction, options: NavigationOptions = {}): Thunk =>
  (dispatch) => {
    if (!options.doNotDismissKeyboard) Keyboard.dismiss()
    if (!options.doNotCloseDrawer) dispatch(closeDrawer())
    dispatch(change)
  }

const stayPut: Thunk = () => {}

function stackOf(descriptions: RouteDescription[]): Stack | null {
  const [first, ...rest] = descriptions.map(({ routeName, routeProps }) => makeRoute(routeName, routeProps))
  return first ? [first, ...rest] : null
}

const present = (routes: Stack, name: Modal['name'], options?: NavigationOptions) =>
  go(action(NavigationTypes.PRESENT_MODAL_STACK, { modal: { key: newRouteKey(), name, routes } }), options)

export const push = <Name extends RouteName>(
  routeName: Name,
  ...[routeProps, options]: RouteArguments<Name>
) => go(action(NavigationTypes.PUSH, { route: makeRoute(routeName, routeProps) }), options)

export const replace = <Name extends RouteName>(
  routeName: Name,
  ...[routeProps, options]: RouteArguments<Name>
) =>
  go(action(NavigationTypes.REPLACE, { route: makeRoute(routeName, routeProps) }), {
    ...options,
    doNotCloseDrawer: true,
  })

export const presentModal = <Name extends RouteName>(
  routeName: Name,
  ...[routeProps, options]: RouteArguments<Name>
) => present([makeRoute(routeName, routeProps)], 'MODAL', options)

export function presentModalStack(
  descriptions: RouteDescription[],
  options?: NavigationOptions,
  modalName: Modal['name'] = 'MODAL',
): Thunk {
  const routes = stackOf(descriptions)
  return routes ? present(routes, modalName, options) : stayPut
}

/** On the first screen of a modal, the modal closes. */
export const pop = (options?: NavigationOptions) => go(action(NavigationTypes.BACK), options)

export const dismissModal =
  (options?: NavigationOptions): Thunk =>
  (dispatch, getState) => {
    if (getIsModalShown(getState())) dispatch(go(action(NavigationTypes.DISMISS_MODAL), options))
  }

/** Closes all modals; the tab's stack stays as it was. */
export const changeTab = (tab: TabName, options?: NavigationOptions) =>
  go(action(NavigationTypes.CHANGE_TAB, { tab }), options)

export const popTabToTop = (tab: TabName, options?: NavigationOptions) =>
  go(action(NavigationTypes.POP_TAB_TO_TOP, { tab }), options)

/** For a change of person: no screen of the one before may stay open, in whatever tab. */
export const leaveAllScreens = (): Thunk => (dispatch) => {
  dispatch(changeTab(PAGE_NAMES.FEED_PAGE))
  for (const tab of TABS) dispatch(popTabToTop(tab))
}

export const popToTop = () => action(NavigationTypes.POP_TO_TOP)

/** Gives a tab new screens without selecting it. The first one is its root. */
export const resetTabRouteStack =
  (tab: TabName, descriptions: RouteDescription[]): Thunk =>
  (dispatch) => {
    const stack = stackOf(descriptions)
    if (!stack) return
    const [root, ...rest] = stack
    const routes: Stack = [{ ...root, params: { ...root.params, isAppRootTab: true } }, ...rest]
    dispatch(action(NavigationTypes.RESET_TAB_ROUTE_STACK, { tab, routes }))
  }

export const navigationAction = {
  push,
  pop,
  replace,
  changeTab,
  presentModal,
  presentModalStack,
  dismissModal,
  popTabToTop,
  popToTop,
  resetTabRouteStack,
  openDrawer,
  closeDrawer,
}

type Opener = 'push' | 'replace' | 'presentModal'

/** `navigationAction` as screens receive it. `Bound` alone would forget that a route's name decides its parameters. */
export type Navigator = Omit<Bound<typeof navigationAction>, Opener> &
  Record<Opener, <Name extends RouteName>(routeName: Name, ...rest: RouteArguments<Name>) => void>
