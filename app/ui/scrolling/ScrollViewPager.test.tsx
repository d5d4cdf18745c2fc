// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react'
import type { ScrollViewProps, ViewProps } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ScrollViewPager } from './ScrollViewPager'

// jsdom neither lays out nor scrolls, so the two views hand over their events and record their commands.
const views = vi.hoisted(() => ({ box: {} as ViewProps, scroller: {} as ScrollViewProps, scrollTo: vi.fn() }))
vi.mock('react-native', async (original) => {
  const { useImperativeHandle } = await import('react')
  return {
    ...(await original<object>()),
    View(props: ViewProps) {
      if (props.onLayout) views.box = props
      return props.children
    },
    ScrollView(props: ScrollViewProps & { ref: React.Ref<unknown> }) {
      views.scroller = props
      useImperativeHandle(props.ref, () => ({ scrollTo: views.scrollTo }))
      return props.children
    },
  }
})

const measure = (width: number) =>
  act(() => views.box.onLayout?.({ nativeEvent: { layout: { width, height: 200 } } } as never))
const scroll = (x: number) =>
  act(() => views.scroller.onScroll?.({ nativeEvent: { contentOffset: { x } } } as never))
const wait = (ms: number) => act(() => vi.advanceTimersByTime(ms))

function showPager(initialPage?: number) {
  const onPageSelected = vi.fn()
  const { container, unmount } = render(
    <ScrollViewPager
      numberOfPages={4}
      initialPage={initialPage}
      onPageSelected={onPageSelected}
      renderPage={({ page, position }) => (page === position ? `page ${page}` : null)}
    />,
  )
  measure(300)
  return { onPageSelected, container, unmount }
}

beforeEach(() => {
  vi.useFakeTimers()
  views.scrollTo.mockClear()
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('opens on the initial page without reporting it, and stays on it when its width changes', () => {
  const { onPageSelected } = showPager(2)
  expect(views.scrollTo).toHaveBeenLastCalledWith({ x: 600, y: 0, animated: false })
  scroll(600)
  wait(100)
  measure(400)
  expect(views.scrollTo).toHaveBeenLastCalledWith({ x: 800, y: 0, animated: false })
  expect(onPageSelected).not.toHaveBeenCalled()
})

test('follows the scroll at once, but reports only the page that it comes to rest on', () => {
  const { onPageSelected, container } = showPager()
  scroll(450)
  expect(container.textContent).toBe('page 2')
  wait(99)
  scroll(5000)
  wait(99)
  expect(onPageSelected).not.toHaveBeenCalled()
  wait(1)
  expect(onPageSelected.mock.calls).toEqual([[3]])
})

test('reports nothing after a scroll that returns, or once it is removed', () => {
  const { onPageSelected, unmount } = showPager()
  scroll(200)
  scroll(-40)
  wait(100)
  scroll(300)
  unmount()
  wait(100)
  expect(onPageSelected).not.toHaveBeenCalled()
})
