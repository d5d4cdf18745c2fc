// @vitest-environment jsdom
import { render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { ScreenActiveContext } from '../../navigation/screenProps'
import { createAppStore } from '../../shell/createAppStore'
import { onBackPress } from '../../shell/frame/backPress'
import { Page } from './Page'

test('Back leaves a page as its own button does, but only while it is in front, though it stays mounted as it slides away', () => {
  installTestDevice()
  const store = createAppStore()
  const onPress = vi.fn()
  const page = (isInFront: boolean) => (
    <ScreenActiveContext value={isInFront}>
      <Page onLeave={onPress} />
    </ScreenActiveContext>
  )
  const { rerender } = render(page(true))
  expect(store.dispatch(onBackPress())).toBe(true)
  rerender(page(false))
  expect(store.dispatch(onBackPress())).toBe(false)
  expect(onPress).toHaveBeenCalledOnce()
})
