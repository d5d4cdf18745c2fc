// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, expect, test } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import type { ScreenProps } from '../../navigation/screenProps'
import { createAppStore } from '../../shell/createAppStore'
import { connectDevice } from '../../shell/start/connectDevice'
import { WebViewPage } from './WebViewPage'

const SCREEN = { routeName: 'WebViewPage', isScreenActive: true } as ScreenProps<'WebViewPage'>

afterEach(cleanup)

function open(url: string) {
  installTestDevice()
  connectDevice()
  const page = <WebViewPage {...SCREEN} url={url} />
  return render(<Provider store={createAppStore()}>{page}</Provider>).container.querySelector('iframe')
}

test.each([
  'javascript:alert(1)',
  ' JavaScript://a.test/%0Aalert(1)',
  'data:text/html,hi',
  'file:///etc/hosts',
  '//a.test',
  'tolvane://feed',
  '',
])('%j is not opened', (url) => {
  expect(open(url)).toBeNull()
  expect(screen.queryByText("This site can't be reached.")).not.toBeNull()
})

const LONG = 'secure.session.of.customer.evil.test/login'

test.each([
  [`https://pay.tolvane.example.${LONG}`, '…on.of.customer.evil.test'],
  [`https://pay.tolvane.example@${LONG}`, '…on.of.customer.evil.test'],
  [`HTTPS:\\\\pay.tolvane.example.${LONG}`, '…on.of.customer.evil.test'],
  ['https://pay.test@evil.test/login', '…evil.test'],
  ['https://раураӏ.test/login', '…3%D1%80%D0%B0%D3%8F.test'],
  ['https://evil.test/login', 'https://evil.test/login'],
])('the title of %s tells whose page it is', (url, title) => {
  open(url)
  expect(screen.getAllByText(title)).not.toHaveLength(0)
})

test.each([
  ['https://a.test/terms', true],
  ['http://a.test/terms', true],
  [`${location.origin}/terms`, false],
])('%s is framed; it may run scripts: %s', (url, mayRunScripts) => {
  const frame = open(url)
  expect(frame?.src).toBe(url)
  expect(frame?.getAttribute('sandbox')?.includes('allow-scripts')).toBe(mayRunScripts)
})
