import { expect, onTestFinished, test, vi } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { closeDrawer, openDrawer, pop, presentModal, push } from '../../navigation/navigationAction'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { createAppStore } from '../createAppStore'
import { watchHomeLandings } from './homeLandings'

vi.mock('../../store/tracking/trackEventAction', { spy: true })

test('the closing of the drawer or of a modal counts as a landing, once', () => {
  onTestFinished(installTestDevice().restore)
  const store = createAppStore()
  const { dispatch } = store
  onTestFinished(watchHomeLandings(store))
  const landings = () => vi.mocked(tagEvent).mock.calls.filter(([name]) => name === 'Landed on home page')

  dispatch(openDrawer())
  expect(landings()).toHaveLength(0)
  dispatch(closeDrawer())
  expect(landings()).toHaveLength(1)

  dispatch(push('FreeProductPage'))
  dispatch(presentModal('LoginPage'))
  expect(landings()).toHaveLength(1)
  dispatch(pop())
  expect(landings()).toHaveLength(2)
})
