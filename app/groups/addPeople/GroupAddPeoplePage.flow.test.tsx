// @vitest-environment jsdom

import { randomInt } from 'node:crypto'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, expect, test } from 'vitest'
import { startAppWithSession } from '../../../testing/app/appSession'
import { backstage, records } from '../../../testing/backstage'
import { outboxOf, registeredPerson } from '../../../testing/people'
import { storedGroup } from '../../../testing/storedRecords'
import { appAction } from '../../data/appLevel/appAction'
import { getCurrentRoute } from '../../navigation/navigation'
import { navigationAction } from '../../navigation/navigationAction'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { connectTo } from '../../store/connect'
import { GroupAddPeoplePage } from './GroupAddPeoplePage'

afterEach(cleanup)

// This document has no size, and a list draws one screen of rows.
Object.defineProperty(document.documentElement, 'clientHeight', { value: 800 })
window.dispatchEvent(new Event('resize'))

const Page = connectTo(null, { navigationAction })(GroupAddPeoplePage)

test('a member without a dialling code of their own invites a contact, and is not offered other members', async () => {
  const [ofMember, ofFriend] = [1, 2].map(() => `74${randomInt(1e7, 1e8)}`)
  const me = await registeredPerson()
  const { group } = await storedGroup([
    me,
    await registeredPerson({
      account: { username: `44${ofMember}`, dont_discover_me_by_phone_number: false },
    }),
  ])
  const branch_path = await backstage.issueBranchPath({ shareId: group.id, token: `${ofFriend}` })
  await records.update(group, { branch_path })
  const contacts = Object.entries({ Member: ofMember, Friend: ofFriend }).map(([displayName, number]) => ({
    displayName,
    phoneNumbers: [{ number: `0${number}`, type: 'mobile' as const }],
  }))
  const { store, answerAlert } = await startAppWithSession({
    as: me,
    contacts,
    country: 'GB',
    permissions: { contact: 'PERMISSION_GRANTED' },
  })
  await store.dispatch(permissionAction.checkContactPermission())
  await store.dispatch(appAction.launchApp())
  render(
    <Provider store={store}>
      <Page
        groupTypedId={group.id}
        isScreenActive
        isInFront={() => true}
        routeName="GroupAddPeoplePage"
        setRouteParam={() => {}}
      />
    </Provider>,
  )
  const friend = await screen.findByRole('checkbox', undefined, { timeout: 30_000 })
  expect(friend.textContent).toBe(`Friendmobile 0${ofFriend}`)
  const add = () => fireEvent.click(screen.getByRole('button', { name: 'Add' }))
  add()
  await answerAlert('Please select at least one contact.')

  fireEvent.click(friend)
  add()
  await expect.poll(() => getCurrentRoute(store.getState()).routeName).toBe('GroupTabPage')
  expect(await outboxOf(`44${ofFriend}`)).toMatchObject([{ text: expect.stringContaining(branch_path) }])
})
