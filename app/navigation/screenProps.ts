import { createContext } from 'react'
import type { RouteName } from '../store/vocabulary/routeNames'
import type { Navigator } from './navigationAction'
import type { ParamsOf } from './routes'

/** What every screen receives: its route's parameters and the means to go elsewhere. */
export type ScreenProps<Name extends RouteName> = ParamsOf<Name> & {
  routeName: RouteName
  navigationAction: Navigator
  /** False while another screen, a modal or the drawer is in front. */
  isScreenActive: boolean
  /** The same, read at the moment of the call. After an `await` the screen may have been covered or closed. */
  isInFront(): boolean
  isAppRootTab?: boolean
  setRouteParam(params: Partial<ParamsOf<Name>>): void
}

/** Where a screen stands decides how it is left: by the drawer, by going back or by closing its modal. */
export type ScreenPlace = 'tabRoot' | 'pushed' | 'modalRoot'

export const ScreenPlaceContext = createContext<ScreenPlace>('pushed')

/** Whether the screen around a component is in front. What lies outside of all screens always is. */
export const ScreenActiveContext = createContext(true)
