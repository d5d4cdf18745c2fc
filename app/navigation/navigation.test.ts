import { beforeEach, expect, test } from 'vitest'
import { installTestDevice } from '../../device/testing'
import { createAppStore } from '../shell/createAppStore'
import { action, type PlainAction, type Thunk } from '../store/action'
import { store } from '../store/currentStore'
import { getCurrentRoute, NavigationTypes } from './navigation'
import { navigationAction as go } from './navigationAction'

beforeEach(() => {
  const device = installTestDevice()
  createAppStore()
  return device.restore
})

const listing = (id: string) => go.push('ProductDetailsPage', { productTypedId: `product/${id}` })
const modal = (...names: ('SettingsPage' | 'InboxPage')[]) =>
  go.presentModalStack(names.map((routeName) => ({ routeName })))

/** The selected tab's screens, then those of each modal. */
function shown() {
  const { tabs, currentTab, modals } = store.getState().navigation
  return [tabs[currentTab], ...modals.map(({ routes }) => routes)]
    .map((stack) => stack.map(({ routeName }) => routeName.replace('Page', '')).join(' '))
    .join(' | ')
}

function run(steps: (Thunk | PlainAction)[]) {
  for (const step of steps) typeof step === 'function' ? store.dispatch(step) : store.dispatch(step)
}

const transitionStart = action(NavigationTypes.TRANSITION_START)
const transitionEnd = action(NavigationTypes.TRANSITION_END)

test.each<[string, (Thunk | PlainAction)[], string]>([
  ['the same listing opens once', [listing('a'), listing('a')], 'Feed ProductDetails'],
  ['another listing opens on top', [listing('a'), listing('b')], 'Feed ProductDetails ProductDetails'],
  [
    'a modal of the shown screen is dropped',
    [go.push('SettingsPage'), modal('SettingsPage')],
    'Feed Settings',
  ],
  [
    'a push lands in the top modal',
    [modal('InboxPage'), modal('SettingsPage'), listing('a')],
    'Feed | Inbox | Settings ProductDetails',
  ],
  [
    'back closes a modal on its first screen',
    [modal('InboxPage', 'SettingsPage'), go.pop(), go.pop()],
    'Feed',
  ],
  ['back keeps the root of a tab', [go.pop()], 'Feed'],
  [
    'back waits for a transition',
    [listing('a'), listing('b'), transitionStart, go.pop(), transitionEnd, go.pop()],
    'Feed ProductDetails',
  ],
  [
    'a modal is dismissed even in a transition',
    [modal('InboxPage'), transitionStart, go.dismissModal()],
    'Feed',
  ],
  [
    'a tab keeps its stack',
    [listing('a'), go.changeTab('InboxPage'), go.changeTab('FeedPage')],
    'Feed ProductDetails',
  ],
  [
    'a tab changes also when both have the same screen on top',
    [listing('a'), go.changeTab('InboxPage'), listing('a'), go.changeTab('FeedPage')],
    'Feed ProductDetails',
  ],
  ['a tab change closes modals', [modal('SettingsPage'), go.changeTab('InboxPage')], 'Inbox'],
  [
    'a tab empties below a modal',
    [listing('a'), modal('SettingsPage'), go.popTabToTop('FeedPage')],
    'Feed | Settings',
  ],
  [
    'popToTop acts on the top modal',
    [listing('a'), modal('InboxPage', 'SettingsPage'), go.popToTop()],
    'Feed ProductDetails | Inbox',
  ],
  ['replace keeps the depth', [listing('a'), go.replace('SettingsPage')], 'Feed Settings'],
  [
    'a reset does not select its tab',
    [go.resetTabRouteStack('InboxPage', [{ routeName: 'InboxPage' }, { routeName: 'SettingsPage' }])],
    'Feed',
  ],
  ['empty lists change nothing', [modal(), go.resetTabRouteStack('FeedPage', [])], 'Feed'],
])('%s', (_, steps, expected) => {
  run(steps)
  expect(shown()).toBe(expected)
})

test('navigating closes the drawer, and what changes nothing leaves the state identical', () => {
  run([go.openDrawer(), listing('a')])
  const before = store.getState()
  expect(before.navigation.isDrawerOpen).toBe(false)

  run([go.closeDrawer(), go.dismissModal(), listing('a')])
  expect(store.getState()).toBe(before)
})

test('parameters are set on a covered screen without touching the others', () => {
  run([listing('a')])
  const { key } = getCurrentRoute(store.getState())
  run([modal('SettingsPage')])
  const cover = getCurrentRoute(store.getState())

  run([action(NavigationTypes.SET_PARAMS, { key, params: { page: 2 } })])
  expect(getCurrentRoute(store.getState())).toBe(cover)
  run([go.dismissModal()])
  expect(getCurrentRoute(store.getState()).params).toEqual({ productTypedId: 'product/a', page: 2 })
})
