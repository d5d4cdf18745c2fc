// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { GooglePlacesModule, type PlacePrediction } from '../../../device/places/places'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { usePlaceSearch } from './usePlaceSearch'

const placeCalled = (name: string): PlacePrediction => ({ placeID: name, primaryText: name, fullText: name })

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Every request waits until `answer` names it. */
function openPage() {
  installTestDevice()
  createAppStore()
  vi.useFakeTimers()
  const waiting = new Map<string, () => void>()
  const held = <Answer,>(name: string, answer: Answer) =>
    new Promise<Answer>((resolve) => waiting.set(name, () => resolve(answer)))
  vi.spyOn(GooglePlacesModule, 'getPlacePredictions').mockImplementation(({ query }) =>
    held(query, [placeCalled(query)]),
  )
  vi.spyOn(GooglePlacesModule, 'getPlaceByPlaceID').mockImplementation((name) =>
    held(name, { lat: 1, lng: 2, name }),
  )
  const onFound = vi.fn()
  const isInFront = vi.fn(() => true)
  const page = renderHook(() => usePlaceSearch({ radius: 1, isInFront, onFound }))
  return {
    ...page,
    onFound,
    isInFront,
    asked: () => [...waiting.keys()],
    answer: (name: string) => act(async () => waiting.get(name)?.()),
    choose: (name: string) => act(() => void page.result.current.choose(placeCalled(name))),
    type(text: string, pauseMs: number) {
      page.result.current.barProps.onChangeText(text)
      act(() => void vi.advanceTimersByTime(pauseMs))
    },
  }
}

test('a pause in typing asks, and a slow answer never replaces a later one', async () => {
  const { type, asked, answer, result } = openPage()
  type('lo', 499)
  type('lon', 500)
  type('lond', 500)
  expect(asked()).toEqual(['lon', 'lond'])
  await answer('lond')
  await answer('lon')
  expect(result.current.placeSuggestions).toEqual([placeCalled('lond')])
})

test('a second tap while a place resolves is ignored', async () => {
  const { choose, answer, asked, onFound } = openPage()
  choose('Bow')
  choose('Soho')
  await answer('Bow')
  choose('Soho')
  expect(asked()).toEqual(['Bow'])
  expect(onFound.mock.calls).toEqual([[{ ...placeCalled('Bow'), lat: 1, lng: 2, name: 'Bow' }]])
})

test('a place that comes when the page is no longer in front is ignored', async () => {
  const { choose, answer, onFound, isInFront } = openPage()
  choose('Bow')
  isInFront.mockReturnValue(false)
  await answer('Bow')
  expect(onFound).not.toHaveBeenCalled()
})
