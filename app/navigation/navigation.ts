import type { Signal } from '../store/action'
import { createSlice } from '../store/createSlice'
import type { RootState } from '../store/currentStore'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { isSameScreen, type Route, TABS, type TabName } from './routes'

/** Screens from bottom to top; never empty. */
export type Stack = readonly [Route, ...Route[]]

export interface Modal {
  key: string
  /** The sell flow cannot be swiped away. */
  name: 'MODAL' | 'SELL_MODAL'
  routes: Stack
}

export interface NavigationState {
  currentTab: TabName
  tabs: Readonly<Record<TabName, Stack>>
  /** Each covers everything below it. */
  modals: readonly Modal[]
  isDrawerOpen: boolean
  /** Transitions that have started and not yet ended, over all stacks. */
  transitionStackCount: number
}

/** What to restore when going back leads to another tab: the selected tab, its screens and the modals. */
export interface Place extends Pick<NavigationState, 'currentTab' | 'modals'> {
  stack: Stack
}

export const NavigationTypes = {
  PUSH: 'Navigation/PUSH',
  BACK: 'Navigation/BACK',
  CHANGE_TAB: 'Navigation/CHANGE_TAB',
  DISMISS_MODAL: 'Navigation/DISMISS_MODAL',
  POP_TAB_TO_TOP: 'Navigation/POP_TAB_TO_TOP',
  POP_TO_TOP: 'Navigation/POP_TO_TOP',
  REPLACE: 'Navigation/REPLACE',
  RETURN: 'Navigation/RETURN',
  RESET_TAB_ROUTE_STACK: 'Navigation/RESET_TAB_ROUTE_STACK',
  PRESENT_MODAL_STACK: 'Navigation/PRESENT_MODAL_STACK',
  SET_DRAWER: 'Navigation/SET_DRAWER',
  SET_PARAMS: 'Navigation/SET_PARAMS',
  TRANSITION_START: 'Navigation/TRANSITION_START',
  TRANSITION_END: 'Navigation/TRANSITION_END',
} as const

declare module '../store/action' {
  interface Actions {
    [NavigationTypes.PUSH]: { payload: { route: Route } }
    [NavigationTypes.BACK]: Signal
    [NavigationTypes.CHANGE_TAB]: { payload: { tab: TabName } }
    [NavigationTypes.DISMISS_MODAL]: Signal
    [NavigationTypes.POP_TAB_TO_TOP]: { payload: { tab: TabName } }
    [NavigationTypes.POP_TO_TOP]: Signal
    [NavigationTypes.REPLACE]: { payload: { route: Route } }
    [NavigationTypes.RETURN]: { payload: Place }
    [NavigationTypes.RESET_TAB_ROUTE_STACK]: { payload: { tab: TabName; routes: Stack } }
    [NavigationTypes.PRESENT_MODAL_STACK]: { payload: { modal: Modal } }
    [NavigationTypes.SET_DRAWER]: { payload: { isOpen: boolean } }
    [NavigationTypes.SET_PARAMS]: { payload: { key: string; params: object } }
    [NavigationTypes.TRANSITION_START]: Signal
    [NavigationTypes.TRANSITION_END]: Signal
  }
}

const eachTab = (stackOf: (tab: TabName) => Stack) =>
  Object.fromEntries(TABS.map((tab) => [tab, stackOf(tab)])) as Record<TabName, Stack>

const initialState: NavigationState = {
  currentTab: PAGE_NAMES.FEED_PAGE,
  tabs: eachTab((tab) => [{ key: `TAB-${tab}`, routeName: tab, params: { isAppRootTab: true } }]),
  modals: [],
  isDrawerOpen: false,
  transitionStackCount: 0,
}

export const topOf = (stack: Stack): Route => stack.at(-1) ?? stack[0]

const shownStack = ({ modals, tabs, currentTab }: NavigationState) =>
  modals.at(-1)?.routes ?? tabs[currentTab]

const withTab = (state: NavigationState, tab: TabName, routes: Stack): NavigationState => ({
  ...state,
  tabs: { ...state.tabs, [tab]: routes },
})

function withShownStack(state: NavigationState, routes: Stack): NavigationState {
  const modal = state.modals.at(-1)
  if (!modal) return withTab(state, state.currentTab, routes)
  return { ...state, modals: [...state.modals.slice(0, -1), { ...modal, routes }] }
}

const withoutTopModal = (state: NavigationState): NavigationState =>
  state.modals.length > 0 ? { ...state, modals: state.modals.slice(0, -1) } : state

/** A double tap must not open a screen twice: going to the screen that already shows does nothing. */
const unlessDuplicate = (state: NavigationState, next: NavigationState) =>
  isSameScreen(topOf(shownStack(state)), topOf(shownStack(next))) ? state : next

export const navigation = createSlice(initialState, {
  [NavigationTypes.PUSH]: (state, { route }) =>
    unlessDuplicate(state, withShownStack(state, [...shownStack(state), route])),

  [NavigationTypes.BACK]: (state) => {
    // A double tap must not go back twice either.
    if (state.transitionStackCount > 0) return state
    const [first, ...rest] = shownStack(state)
    return rest.length > 0 ? withShownStack(state, [first, ...rest.slice(0, -1)]) : withoutTopModal(state)
  },

  [NavigationTypes.CHANGE_TAB]: (state, { tab }) =>
    tab === state.currentTab && state.modals.length === 0 ? state : { ...state, currentTab: tab, modals: [] },

  [NavigationTypes.DISMISS_MODAL]: withoutTopModal,

  [NavigationTypes.POP_TAB_TO_TOP]: (state, { tab }) => withTab(state, tab, [state.tabs[tab][0]]),

  [NavigationTypes.POP_TO_TOP]: (state) => withShownStack(state, [shownStack(state)[0]]),

  [NavigationTypes.REPLACE]: (state, { route }) => {
    const [first, ...rest] = shownStack(state)
    return withShownStack(state, rest.length > 0 ? [first, ...rest.slice(0, -1), route] : [route])
  },

  [NavigationTypes.RETURN]: (state, { stack, ...place }) => ({
    ...withTab(state, place.currentTab, stack),
    ...place,
  }),

  [NavigationTypes.RESET_TAB_ROUTE_STACK]: (state, { tab, routes }) => withTab(state, tab, routes),

  [NavigationTypes.PRESENT_MODAL_STACK]: (state, { modal }) =>
    unlessDuplicate(state, { ...state, modals: [...state.modals, modal] }),

  [NavigationTypes.SET_DRAWER]: (state, { isOpen }) =>
    state.isDrawerOpen === isOpen ? state : { ...state, isDrawerOpen: isOpen },

  [NavigationTypes.SET_PARAMS]: (state, { key, params }) => {
    const merge = (route: Route) =>
      route.key === key ? { ...route, params: { ...route.params, ...params } } : route
    const mergeIn = ([first, ...rest]: Stack): Stack => [merge(first), ...rest.map(merge)]
    return {
      ...state,
      tabs: eachTab((tab) => mergeIn(state.tabs[tab])),
      modals: state.modals.map((modal) => ({ ...modal, routes: mergeIn(modal.routes) })),
    }
  },

  [NavigationTypes.TRANSITION_START]: (state) => ({
    ...state,
    transitionStackCount: state.transitionStackCount + 1,
  }),
  [NavigationTypes.TRANSITION_END]: (state) => ({
    ...state,
    transitionStackCount: state.transitionStackCount - 1,
  }),
})

/** The top screen of the top modal, else of the selected tab. */
export const getCurrentRoute = (state: RootState): Route => topOf(shownStack(state.navigation))

export const getPlace = ({ navigation: { currentTab, tabs, modals } }: RootState): Place => ({
  currentTab,
  modals,
  stack: tabs[currentTab],
})

export const getCurrentTab = (state: RootState) => state.navigation.currentTab
export const getIsDrawerOpen = (state: RootState) => state.navigation.isDrawerOpen
export const getIsModalShown = (state: RootState) => state.navigation.modals.length > 0

/** Nothing lies below the current screen, so going back would leave the app. */
export const getIsOnAppRootTab = (state: RootState) =>
  !getIsModalShown(state) && shownStack(state.navigation).length === 1
