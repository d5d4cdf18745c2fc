import { expect, test } from 'vitest'
import { readSettings } from '../settings'
import { openDatabase } from './openDatabase'

test('a database server that is down is told with its setting and the reason', async () => {
  const settings = readSettings({ DATABASE_URL: 'postgres://localhost:1/tolvane' })
  await expect(openDatabase(settings)).rejects.toThrow(/DATABASE_URL.*ECONNREFUSED/)
})
