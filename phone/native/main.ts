// The native side of the phone. It is one script, which runs before the app's in the same bare scope.
import { showRoute } from '../../testing/showRoute'
import { installEngine, scope } from './engine'
import { installExpo } from './expo/install'
import { installModules } from './modules'
import { screen } from './views'

installEngine()
installModules()
installExpo()

export { looksOf } from './animations'
export { tapNotification } from './expo/notifications'
export { fieldText, focusedField, typeText } from './fields'
export {
  contentOf,
  findReachable,
  hintOf,
  openLink,
  pressBack,
  putAway,
  scrollDown,
  takeOut,
} from './hand'
export { setOnline } from './network'
export { outside } from './person'
export { inOrder, seenViews } from './places'
export { fragmentsOf, lookOf } from './text'
export { isField, isPartOfText, isScroller, isText, offsetOf } from './views'
export { screen }

export const start = () =>
  scope.RN$AppRegistry.runApplication('main', { rootTag: 1, initialProps: {}, fabric: true }, 1)

/** Puts a screen in front of the home feed. */
export const openRoute = (routeName: string, text: string) =>
  showRoute({ from: [...screen.roots.values()].flat()[0]?.handle, routeName, text })
