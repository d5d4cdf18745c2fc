import { apiRoutes } from './api/apiRoutes'
import { assetRoutes } from './assets/assetRoutes'
import type { Route } from './http/router'
import { webAppRoute } from './http/webApp'
import { outboxRoutes } from './pages/outboxPage'

/** Asked in this order; the web app takes what is left. */
export const routes: Route[] = [...apiRoutes, ...assetRoutes, ...outboxRoutes, webAppRoute]
