import { PAGE_NAMES, type RouteName } from '../store/vocabulary/routeNames'

/**
 * The parameters of each screen. The screen's own file adds its entry:
 *
 *     declare module './routes' {
 *       interface RouteParams {
 *         WebViewPage: { url: string }
 *       }
 *     }
 */
// biome-ignore lint/suspicious/noEmptyInterface: the screens fill it.
export interface RouteParams {}

export type ParamsOf<Name extends RouteName> = Name extends keyof RouteParams
  ? RouteParams[Name]
  : Record<string, unknown>

/** Parameters may be left out where the screen demands none. */
export type ParamsArgument<Name extends RouteName, Rest extends unknown[] = []> =
  Record<never, never> extends ParamsOf<Name>
    ? [routeProps?: ParamsOf<Name>, ...Rest]
    : [routeProps: ParamsOf<Name>, ...Rest]

export type RouteDescription = {
  [Name in RouteName]: { routeName: Name } & (Record<never, never> extends ParamsOf<Name>
    ? { routeProps?: ParamsOf<Name> }
    : { routeProps: ParamsOf<Name> })
}[RouteName]

/** One screen in a stack. */
export interface Route {
  key: string
  routeName: RouteName
  params: Readonly<Record<string, unknown>>
}

export const TABS = [
  PAGE_NAMES.FEED_PAGE,
  PAGE_NAMES.SEARCH_PRODUCT_PAGE,
  PAGE_NAMES.INBOX_PAGE,
  PAGE_NAMES.PROFILE_PAGE,
  PAGE_NAMES.SETTINGS_PAGE,
] as const

/** A tab is named after its root screen. */
export type TabName = (typeof TABS)[number]

/** Two screens of a route are the same unless they show different records. */
export function isSameScreen(a: Route, b: Route): boolean {
  const names = Object.keys({ ...a.params, ...b.params }).filter((name) => name.endsWith('TypedId'))
  return a.routeName === b.routeName && names.every((name) => a.params[name] === b.params[name])
}

let madeRoutes = 0

export const newRouteKey = () => `id-${Date.now()}-${madeRoutes++}`

export const makeRoute = (routeName: RouteName, params: object = {}): Route => ({
  key: newRouteKey(),
  routeName,
  params: { ...params },
})
