import { apiRoutes } from './api/apiRoutes'
import { assetRoutes } from './assets/assetRoutes'
import type { Route } from './http/router'
import { webAppRoute } from './http/webApp'
import { linkRoutes } from './links/linkRoutes'
import { accountPageRoutes } from './pages/accountPages'
import { outboxRoutes } from './pages/outboxPage'
import { pageScriptRoute } from './pages/pageScript'
import { supportRoutes } from './pages/supportPages'
import { payPalReturnRoutes } from './payPal/returnPages'
import { payPalStandInRoutes } from './payPal/standInPages'
import { placeRoutes } from './places/placeRoutes'
import { signInStandInRoutes } from './signIn/standIn'
import { signInRoutes } from './signIn/visits'

/** Asked in this order; the web app takes what is left. */
export const routes: Route[] = [
  ...apiRoutes,
  ...assetRoutes,
  ...outboxRoutes,
  pageScriptRoute,
  ...accountPageRoutes,
  ...signInRoutes,
  ...signInStandInRoutes,
  ...payPalStandInRoutes,
  ...payPalReturnRoutes,
  ...placeRoutes,
  ...linkRoutes,
  ...supportRoutes,
  webAppRoute,
]
