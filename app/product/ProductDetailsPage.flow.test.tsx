// @vitest-environment jsdom

import { cleanup, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, test } from 'vitest'
import { startAppWithSession } from '../../testing/appSession'
import { scriptBackend, unreachable } from '../../testing/scriptedBackend'
import { navigationAction } from '../navigation/navigationAction'
import { connectTo } from '../store/connect'
import { ProductDetailsPage } from './ProductDetailsPage'

afterEach(cleanup)

const Page = connectTo(null, { navigationAction })(ProductDetailsPage)

test('a listing that does not exist is told from one that cannot be reached', async () => {
  const { store } = await startAppWithSession()
  const open = () =>
    render(
      <Provider store={store}>
        <Page
          productTypedId="product/none"
          isScreenActive
          routeName="ProductDetailsPage"
          setRouteParam={() => {}}
        />
      </Provider>,
    )
  open()
  await screen.findByText(/has been removed/)
  cleanup()
  scriptBackend(unreachable)
  open()
  await screen.findByRole('button', { name: /try again/i }, { timeout: 60_000 })
})
