import { type ComponentType, useEffect, useReducer, useState } from 'react'
import type { TypedId } from '../../../contract/values'
import { FeedPage } from '../../home/FeedPage'
import { PAGE_NAMES, type RouteName } from '../../store/vocabulary/routeNames'
import { Page } from '../../ui/pages/Page'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { loadedPages, loadPages } from '../laterPages'
import { AwaitedListing } from './AwaitedListing'

interface Awaited {
  routeName: RouteName
  productTypedId?: TypedId<'product'>
}

function AwaitedPage({ routeName, productTypedId, onArrival }: Awaited & { onArrival(): void }) {
  const [hasFailed, setFailed] = useState(false)
  useEffect(() => {
    if (!hasFailed) loadPages().then(onArrival, () => setFailed(true))
  }, [hasFailed, onArrival])
  const isListing = routeName === PAGE_NAMES.PRODUCT_DETAILS_PAGE && productTypedId
  return (
    <Page>
      {isListing ? <AwaitedListing productTypedId={productTypedId} /> : !hasFailed && <SkeletonRows />}
      {hasFailed && <FailedState onRetry={() => setFailed(false)} />}
    </Page>
  )
}

/** The page of a route. While its code is still on the way, a page that can be left stands in its place. */
export function RoutePage(props: Awaited) {
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  const page = props.routeName === PAGE_NAMES.FEED_PAGE ? FeedPage : loadedPages()?.[props.routeName]
  // The action that made the route checked its parameters against its name.
  const Found = page as ComponentType<object> | undefined
  return Found ? <Found {...props} /> : <AwaitedPage {...props} onArrival={redraw} />
}
