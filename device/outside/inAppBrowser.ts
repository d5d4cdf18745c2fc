import { isWebAddress, parseAddress, returnOf } from '../core/address'
import { deviceEvents, deviceState, facility } from '../core/facility'
import { settings } from '../core/settings'
import { ignore } from '../core/settling'
import { afterTap } from '../overlays/dialogs'
import { receiveLink, takeReturn } from './links'
import { outside } from './system/outside'

export interface BrowserVisit {
  url: string | null | undefined
  /** The person came back by themselves, or the page could not be opened. */
  onBack?(): void
  onReturnConnect?(query: Record<string, string>): void
  onReturnCreateOrder?(query: Record<string, string>): void
}

const events = deviceEvents<{ glance: [] }>()

const latest = deviceState((): { visit?: BrowserVisit } => ({}))

function callbackFor(visit: BrowserVisit, address: string) {
  const kind = returnOf(address)
  if (kind === 'return_connect') return visit.onReturnConnect
  return kind === 'return_create_order' ? visit.onReturnCreateOrder : undefined
}

export const InAppBrowser = facility('InAppBrowser', {
  /** The person looks at the app while the page is open in another tab. What waits for the page may stop waiting. */
  EVENT_GLANCE: 'glance',
  addListener: events.addListener,
  takeReturn,
  /** At most one callback runs, and only those of the latest visit. A glance counts as coming back. */
  async show(visit: BrowserVisit) {
    const { url, onBack, onReturnConnect, onReturnCreateOrder } = visit
    latest().visit = visit
    if (!url || !isWebAddress(url)) return onBack?.()
    if (!onBack && !onReturnConnect && !onReturnCreateOrder)
      return afterTap(() => outside.showPage(url)).catch(ignore)

    const trusted = [settings().universalLinkRootUrl, settings().branchRootUrl]
    const endsAt = (address: string) => callbackFor(visit, address) !== undefined
    let isBack = false
    const onGlance = () => {
      isBack = true
      events.emit('glance')
    }
    const end = await afterTap(() =>
      outside.visit({ url, isSignIn: false, trusted, endsAt, onGlance }),
    ).catch(ignore)
    const isLatest = latest().visit === visit
    if (end && isLatest && !isBack) return callbackFor(visit, end)?.(parseAddress(end).query)
    if (end) receiveLink(end)
    if (isLatest) onBack?.()
  },
})
