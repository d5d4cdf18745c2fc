import { expect, test } from 'vitest'
import { restartApp, startAppWithSession } from '../../../testing/app/appSession'
import { records } from '../../../testing/backstage'
import { registeredPerson } from '../../../testing/people'
import { updateEntities } from '../../store/entities/entityActions'
import { getNetworkQueue } from '../../store/networkQueue'
import { initUser } from '../session/session'
import { addBlockUser, blockUser, flagUser, loadAndFetchBlockedUsers, unblockUser } from './blocking'

async function twoPeople() {
  const [me, other] = await Promise.all([registeredPerson(), registeredPerson()])
  return { me, other, ...(await startAppWithSession({ as: me })) }
}

test('blocking and unblocking ask first, and reach the server', async () => {
  const { me, other, dispatch, getState, answerAlert } = await twoPeople()
  const blocks = () => other.query('blocked_user', { block_user: other.id })

  dispatch(blockUser(other.id))
  await answerAlert('Block user', 'Confirm')
  await answerAlert('User successfully blocked')
  expect(getState().privUser.blockedUsers).toEqual([other.id])
  expect(await blocks()).toMatchObject([{ block_by: me.id }])

  dispatch(unblockUser(other.id))
  await answerAlert('Unblock user', 'Confirm')
  await answerAlert('User successfully unblocked')
  expect(getState().privUser.blockedUsers).toEqual([])
  expect(await blocks()).toEqual([])
})

test('a refused block changes nothing and says so', async () => {
  const { dispatch, getState, answerAlert } = await twoPeople()
  dispatch(blockUser(crypto.randomUUID()))
  await answerAlert('Block user', 'Confirm')
  await answerAlert('Fail to block user')
  expect(getState().privUser.blockedUsers).toEqual([])
})

test('nobody blocks themselves or more than ten people', async () => {
  const { me, other, dispatch, answerAlert } = await twoPeople()
  expect(() => dispatch(blockUser(me.id))).toThrow('should not be able to block myself')

  for (let count = 0; count < 10; count++) await dispatch(addBlockUser(`someone-${count}`))
  dispatch(blockUser(other.id))
  await answerAlert('You cannot block more than 10 users')
})

test("the stored lists show at once, and the server's replace them when the first screen is up", async () => {
  const { me, other, dispatch } = await twoPeople()
  await dispatch(loadAndFetchBlockedUsers())
  await dispatch(addBlockUser('unblocked-elsewhere'))
  await records.insert('blocked_user', { block_by: other.id, block_user: me.id })

  getNetworkQueue().dropCurrentInstance()
  const next = restartApp()
  await next.dispatch(initUser())
  await next.dispatch(loadAndFetchBlockedUsers())
  expect(next.getState().privUser).toMatchObject({ blockedUsers: ['unblocked-elsewhere'], blockedBy: [] })

  getNetworkQueue().drain()
  await expect
    .poll(() => next.getState().privUser)
    .toMatchObject({ blockedUsers: [], blockedBy: [other.id], fetchedBlockedUsers: true })
})

test('flagging leaves a report and thanks the person', async () => {
  const { other, dispatch, answerAlert } = await twoPeople()
  dispatch(updateEntities([other.login.tolvane_user]))
  await dispatch(flagUser(other.id, 'Rude'))
  await answerAlert('Thanks for flagging')
  expect(await records.find('flaggedUser', {})).toContainEqual(
    expect.objectContaining({ user: other.reference }),
  )
})
