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
  const page = <WebViewPage {...SCREEN} url={url} mfKeyTitle="term.terms_of_use" />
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

test.each([
  ['https://a.test/terms', true],
  ['http://a.test/terms', true],
  [`${location.origin}/terms`, false],
])('%s is framed; it may run scripts: %s', (url, mayRunScripts) => {
  const frame = open(url)
  expect(frame?.src).toBe(url)
  expect(frame?.getAttribute('sandbox')?.includes('allow-scripts')).toBe(mayRunScripts)
})
