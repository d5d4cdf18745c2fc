// @vitest-environment jsdom

import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, expect, test } from 'vitest'
import { startAppWithSession } from '../../../testing/app/appSession'
import { holdReplies } from '../../../testing/app/scriptedBackend'
import { registeredPerson } from '../../../testing/people'
import { storedGroup } from '../../../testing/storedRecords'
import { getCurrentRoute } from '../../navigation/navigation'
import { navigationAction } from '../../navigation/navigationAction'
import { connectTo } from '../../store/connect'
import { updateEntities } from '../../store/entities/entityActions'
import { GroupDetailPage } from './GroupDetailPage'

afterEach(cleanup)

const Page = connectTo(null, { navigationAction })(GroupDetailPage)

test('a member whose standing is still on its way is not asked to join', async () => {
  const me = await registeredPerson()
  const { group } = await storedGroup([me], { is_public: true })
  const { store } = await startAppWithSession({ as: me })
  store.dispatch(updateEntities([group]))
  const { held, deliver } = holdReplies('"group_tolvane_user"')
  render(
    <Provider store={store}>
      <Page
        groupTypedId={group.id}
        isScreenActive
        isInFront={() => true}
        routeName="GroupDetailPage"
        setRouteParam={() => {}}
      />
    </Provider>,
  )
  await expect.poll(() => held).toHaveLength(1)
  expect(screen.queryByRole('button', { name: /join/i })).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Info' }))
  deliver()
  await expect.poll(() => getCurrentRoute(store.getState()).routeName).toBe('GroupInfoPage')
})
