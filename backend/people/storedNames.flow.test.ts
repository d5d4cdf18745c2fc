import { expect, test } from 'vitest'
import { plainName } from '../../contract/people/nameRules'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { sql } from '../database/sql'
import { plainNames } from './storedNames'

test('stored names lose what new ones lose', async () => {
  const backend = await startTestBackend()
  const { database } = backend.services
  const names = [
    '\u202etroppuS\u202c  Ann\u2028a\n',
    'Sup\u200bport\u3164Team ✅\ufe0f',
    'می\u200cخواهم 👩\u200d🌾',
    'Ada\'s \\ "shop"',
  ]
  try {
    await database.query(sql`
      insert into "group" (_id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields)
      select 'g' || number, now(), now(), '', '', '[]', jsonb_build_object('name', name, 'is_public', true)
      from unnest(${names}::text[]) with ordinality names (name, number)`)
    await database.transaction(({ script }) => script(plainNames))
    const rows = await database.query<{ name: string }>(
      sql`select fields->>'name' as name from "group" where _id ~ '^g\\d$' order by _id`,
    )
    expect(rows.map(({ name }) => name)).toEqual(names.map(plainName))
  } finally {
    await backend.stop()
  }
})
