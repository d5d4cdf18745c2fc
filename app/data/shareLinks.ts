import type { ShortLinkKind } from '../../contract/app'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { getURLByKey } from '../store/appLevel/cachedDeepLink'
import { store } from '../store/currentStore'
import { shortenUrl } from './functions/appFunctions'

export interface LinkRequest {
  item: { _id: string }
  channel?: string
  campaign?: string
}

const LINK_KINDS: Record<ShortLinkKind, { campaign: string; isCached: boolean }> = {
  group: { campaign: 'GroupLink', isCached: true },
  user: { campaign: 'ProfileLink', isCached: true },
  product: { campaign: 'ProductLink', isCached: false },
}

export const generateDeepLinkCacheKey = (type: ShortLinkKind, id: string) => `${type}:${id}`

export const cacheDeepLink = (key: string, url: string) =>
  action(ActionTypes.CACHED_DEEPLINK_PUT, { key, url })

export const invalidateDeepLink = (key: string) => action(ActionTypes.CACHED_DEEPLINK_INVALIDATE, { key })

function withQuery(link: string, query: Record<string, string>): string {
  const url = new URL(link)
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value)
  return url.href
}

/** The short link of a record, tagged with where it is going. */
export async function v2_getLink({
  type,
  item,
  channel,
  campaign,
}: LinkRequest & { type: ShortLinkKind }): Promise<string> {
  const kind = LINK_KINDS[type]
  const query = { ...(channel && { utm_channel: channel }), utm_campaign: campaign || kind.campaign }
  const key = generateDeepLinkCacheKey(type, item._id)
  const cached = getURLByKey(store.getState(), key)
  if (cached) return withQuery(cached, query)

  const { short_url } = await store.dispatch(shortenUrl(type, item._id, query))
  if (kind.isCached) store.dispatch(cacheDeepLink(key, short_url))
  return short_url
}

const linkOf = (type: ShortLinkKind) => (request: LinkRequest) => v2_getLink({ ...request, type })

export const v2_getGroupLink = linkOf('group')
export const v2_getUserLink = linkOf('user')
export const v2_getProductLink = linkOf('product')
