// @vitest-environment jsdom
import { act, render, screen } from '@testing-library/react'
import type { ScrollViewProps } from 'react-native'
import { Provider } from 'react-redux'
import { expect, test, vi } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { sampleProduct, sampleUser } from '../../../testing/sampleRecords'
import { createAppStore } from '../../shell/createAppStore'
import { updateEntities } from '../../store/entities/entityActions'
import { DUMMY_FETCH_STATE } from '../lists/productListFetchState'
import { TLNProductList } from './TLNProductList'

// jsdom lays nothing out, so the scroller is told its size.
const scroller = vi.hoisted(() => ({ props: {} as ScrollViewProps }))
vi.mock('react-native', async (original) => ({
  ...(await original<object>()),
  ScrollView(props: ScrollViewProps) {
    scroller.props = props
    return props.children
  },
}))

test('a listing that was read anew shows so in the grid', () => {
  installTestDevice()
  const store = createAppStore()
  const bike = sampleProduct('bike', { price: 20, currency: 'GBP', updatedAt: new Date(1) })
  store.dispatch(updateEntities([bike, sampleUser('owner')]))
  render(
    <Provider store={store}>
      <TLNProductList
        fetchState={{ ...DUMMY_FETCH_STATE, itemIdsBySection: [[bike.id], []] }}
        hasCover={false}
        numberOfColumns={2}
        numberOfSections={1}
        cellSpacing={3}
        placeholderType="default"
        shouldFetchFromRemote={false}
        onEndReachedThreshold={1}
      />
    </Provider>,
  )
  act(() => {
    scroller.props.onLayout?.({ nativeEvent: { layout: { width: 390, height: 700 } } } as never)
    scroller.props.onContentSizeChange?.(390, 900)
  })
  expect(screen.queryByText('£20')).not.toBeNull()
  act(() => void store.dispatch(updateEntities([{ ...bike, price: 15, updatedAt: new Date(2) }])))
  expect(screen.queryByText('£15')).not.toBeNull()
})
