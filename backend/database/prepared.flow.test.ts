import { expect, test } from 'vitest'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { sql } from './sql'

test('a prepared statement takes new values, outlives a failure and stays out of other transactions', async () => {
  const backend = await startTestBackend()
  const { database } = backend.services
  try {
    const share = (parts: number | null) =>
      database.query(sql`select 12 / ${parts}::integer as share`.prepared())
    await expect(share(0)).rejects.toThrow('division by zero')
    expect(await Promise.all([3, null, 4].map(share))).toEqual([4, null, 3].map((share) => [{ share }]))

    let seenMeanwhile: Promise<unknown> | undefined
    const undone = database.transaction(async ({ query }) => {
      await query(sql`insert into secret values ('undone', '')`)
      seenMeanwhile = database.query(sql`select from secret where name = 'undone'`.prepared())
      await query(sql`select pg_sleep(0.05)`)
      throw new Error('undo')
    })
    await expect(undone).rejects.toThrow('undo')
    expect(await seenMeanwhile).toEqual([])
  } finally {
    await backend.stop()
  }
})
