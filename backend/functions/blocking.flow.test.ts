import { expect, test } from 'vitest'
import { BLOCK_USER_LIMIT } from '../../contract/people/account'
import { ErrorCode } from '../../contract/wire/errors'
import { anonymousPerson, type Person, registeredPerson } from '../../testing/people'

const block = (person: Person, id: string) =>
  person.call('tolvane:block_user', { tolvane_user_typed_id: `tolvane_user/${id}` })

test('a block is seen by its two sides, announced once, and lifted by its maker alone', async () => {
  const [maker, blocked, third] = await Promise.all([
    registeredPerson(),
    registeredPerson(),
    registeredPerson(),
  ])
  const listener = await blocked.subscribe(blocked.channel)
  const seenBy = async (person: Person) => (await person.query('blocked_user', { block_by: maker.id })).length

  await block(maker, blocked.id)
  await block(maker, blocked.id)
  await blocked.call('tolvane:unblock_user', { tolvane_user_typed_id: maker.reference.id })
  expect(await Promise.all([maker, blocked, third].map(seenBy))).toEqual([1, 1, 0])

  await maker.call('tolvane:unblock_user', { tolvane_user_typed_id: blocked.reference.id })
  expect(await seenBy(maker)).toBe(0)
  await expect
    .poll(() => listener.payloads)
    .toEqual([
      { action: 'action_blocked_by', blocked_by: maker.id },
      { action: 'action_unblocked_by', unblocked_by: maker.id },
    ])
  await listener.close()
})

test('nobody blocks themselves or somebody unknown', async () => {
  const person = await registeredPerson()
  await expect(block(person, person.id)).rejects.toThrow('not allowed')
  await expect(block(person, 'nobody')).rejects.toThrow('not found')
})

test('the limit holds for blocks that are made at once', async () => {
  const person = await registeredPerson()
  const others = await Promise.all(Array.from({ length: BLOCK_USER_LIMIT + 1 }, () => anonymousPerson()))
  const outcomes = await Promise.allSettled(others.map(({ id }) => block(person, id)))
  expect(outcomes.filter(({ status }) => status === 'rejected')).toMatchObject([
    { reason: { code: ErrorCode.TellThePerson } },
  ])
})
