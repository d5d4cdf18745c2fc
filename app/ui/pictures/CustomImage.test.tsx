// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { legacy_createStore } from 'redux'
import { afterEach, expect, test, vi } from 'vitest'
import { ImageCache } from '../../../device/media/imageCache'
import { CustomImage, type CustomImageProps } from './CustomImage'

// The mock renders the bare text `picture`, which `shown` looks for to tell that the picture
// itself is on screen.
vi.mock('../../../device/media/image', () => ({ TLNImageView: () => 'picture' }))
vi.mock('../../../device/media/imageCache', () => ({ ImageCache: { isInMemoryOrDiskCache: vi.fn() } }))

const photo = (name: string) => ({ uri: `https://a.test/${name}.jpg` })

async function show(props: Partial<CustomImageProps>, cache = async (_uri: string) => false) {
  vi.mocked(ImageCache.isInMemoryOrDiskCache).mockImplementation(cache)
  // Anything but `allow`, the first action that redux sends by itself included, turns downloads
  // off, so each test starts with them off.
  const store = legacy_createStore((_state: unknown, { type }) => ({
    app: { imageCanFetchFromRemote: type === 'allow' },
  }))
  const view = (changes?: Partial<CustomImageProps>) => (
    <Provider store={store}>
      <CustomImage source={photo('a')} {...props} {...changes} />
    </Provider>
  )
  // The asynchronous `act` lets an answer of the cache that is already settled reach the component
  // before the first check.
  const { container, rerender } = await act(async () => render(view()))
  return {
    store,
    change: (changes: Partial<CustomImageProps>) => act(async () => rerender(view(changes))),
    // The order matters: the box to tap and the empty box both leave a child in the container, so
    // the button is looked for first.
    shown() {
      if (container.textContent === 'picture') return 'picture'
      if (screen.queryByRole('button', { name: 'Load picture' })) return 'box to tap'
      return container.firstChild ? 'placeholder' : 'nothing'
    },
  }
}

afterEach(cleanup)

test.each<[Partial<CustomImageProps>, string]>([
  [{}, 'box to tap'],
  [{ tapToLoad: false }, 'placeholder'],
  [{ tapToLoad: false, showPlaceHolder: false }, 'nothing'],
  [{ fetchFromRemote: true }, 'picture'],
  [{ isLocalImage: true }, 'picture'],
  [{ source: { uri: 'file:///photo.jpg' } }, 'picture'],
])('while downloads are off, %j shows: %s', async (props, expected) => {
  expect((await show(props)).shown()).toBe(expected)
})

test('follows the setting, both ways', async () => {
  // A cache that fails must leave the box to tap standing, just as a picture that is not cached
  // does.
  const { store, shown } = await show({}, () => Promise.reject(new Error('no cache')))
  await act(async () => store.dispatch({ type: 'allow' }))
  expect(shown()).toBe('picture')
  await act(async () => store.dispatch({ type: 'forbid' }))
  expect(shown()).toBe('box to tap')
})

test('a tap counts for its address only', async () => {
  const { shown, change } = await show({})
  fireEvent.click(screen.getByRole('button'))
  // `photo` builds a new object with the same address, so this passes only if the tap is
  // remembered by address and not by object.
  await change({ source: photo('a') })
  expect(shown()).toBe('picture')
  await change({ source: photo('b') })
  expect(shown()).toBe('box to tap')
})

test('a cached picture shows, whatever the cache answers late about an earlier address', async () => {
  const answers = new Map<string, (isCached: boolean) => void>()
  const { shown, change } = await show({}, (uri) => new Promise((resolve) => answers.set(uri, resolve)))
  await change({ source: photo('b') })
  await act(async () => answers.get(photo('b').uri)?.(true))
  // The answer for `a` comes after the one for `b`. If it still counted, `a` would replace `b` as
  // the released address and the box to tap would return.
  await act(async () => answers.get(photo('a').uri)?.(true))
  expect(shown()).toBe('picture')
})
