import { expect, test, vi } from 'vitest'
import { makeRecord, type RecordOf } from '../../contract/records'
import { installTestDevice } from '../../device/testing'
import { replying, scriptBackend } from '../../testing/app/scriptedBackend'
import { presentModal } from '../navigation/navigationAction'
import { createAppStore } from '../shell/createAppStore'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { shareInsideTheApp } from './shareInsideTheApp'

vi.mock('../navigation/navigationAction', { spy: true })

const toPeople = { product_id: 'p', recipient_ids: ['a', 'b'] }
const toGroups = { product_typed_id: 'product/p', group_typed_ids: ['group/g'] }

test.each([
  [
    ['tolvane_user/a', 'group/g', 'tolvane_user/b'],
    [toGroups, toPeople],
  ],
  [['group/g'], [toGroups]],
])('sharing with %j makes one call for each kind that was chosen', async (checkedEntityTypedIds, calls) => {
  installTestDevice()
  const { dispatch } = createAppStore()
  const privUserRecord = makeRecord('priv_user', 'me', {} as RecordOf<'priv_user'>)
  dispatch(action(ActionTypes.UPDATE_PRIV_USER, { privUserRecord, isLoadedFromRemote: true }))
  const requests = scriptBackend(replying({ grous: [] }))

  dispatch(shareInsideTheApp('product/p'))
  const chooser = vi.mocked(presentModal).mock.lastCall?.[1] as { onEntitySelected(choice: object): void }
  chooser.onEntitySelected({ checkedEntityTypedIds })
  await expect.poll(() => requests).toMatchObject(calls.map((call) => ({ body: { args: [call] } })))
})
