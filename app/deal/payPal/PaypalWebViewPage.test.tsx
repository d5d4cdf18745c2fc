// @vitest-environment jsdom
import { render } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import type { WebViewProps } from '../../../device/outside/webView'
import { appConfig } from '../../config/appConfig'
import type { ScreenProps } from '../../navigation/screenProps'
import { PaypalWebViewPage } from './PaypalWebViewPage'

const WebView = vi.hoisted(() => vi.fn((_: WebViewProps) => null))
vi.mock('../../../device/outside/webView', () => ({ WebView }))
vi.mock('../../ui/pages/Page', () => ({ Page: ({ children }: { children: ReactNode }) => children }))
vi.mock('../../config/appConfig', () => ({ appConfig: { universalLinkRootUrl: 'https://tolvane.example/' } }))

const root = appConfig.universalLinkRootUrl

test.each([
  [
    [`${root}return_connect?merchantIdInPayPal=M`, `${root}return_connect`],
    [['connect', { merchantIdInPayPal: 'M' }]],
  ],
  [[`${root}elsewhere`], [['connect']]],
  [['https://pay.example/return_create_order'], [['back']]],
])('a visit for linking that passes %j and is then left reports %j', (addresses, outcomes) => {
  const reported: unknown[] = []
  const params = {
    url: 'https://pay.example/start',
    onBack: () => void reported.push(['back']),
    onReturnConnect: (...args: unknown[]) => void reported.push(['connect', ...args]),
  }
  const { unmount } = render(<PaypalWebViewPage {...(params as ScreenProps<'PaypalWebViewPage'>)} />)
  for (const url of addresses) WebView.mock.lastCall?.[0].onNavigationStateChange?.({ url, loading: true })
  unmount()
  expect(reported).toEqual(outcomes)
})
