import { expect, test } from 'vitest'
import { saveAlert } from '../../testing/alerts'
import { backstage, runSql } from '../../testing/backstage'
import { begunChat } from '../../testing/chats'
import { anonymousPerson, ownPlace } from '../../testing/people'

/** Every table in which the id stands anywhere. */
async function tablesThatName(id: string) {
  const tables = await runSql<{ name: string; names: boolean }>`
    select table_name as name, query_to_xml(format(
      'select from %I.%I one where strpos(one::text, %L) > 0 limit 1', table_schema, table_name, ${id}::text
    ), false, false, '')::text like '%<row%' as names
    from information_schema.tables where table_schema = current_schema()`
  return tables.flatMap(({ name, names }) => (names ? [name] : []))
}

test('visitors who cannot come back are removed with all their rows, but for those whom others know', async () => {
  const [lost, buyer, present] = await Promise.all([anonymousPerson(), anonymousPerson(), anonymousPerson()])
  await saveAlert(lost, await ownPlace(), {})
  await begunChat({ buyer })
  await runSql`update person set last_seen_at = now() - interval '91 days'
    where id = any(${[lost.id, buyer.id, present.id]})`
  await runSql`delete from session where person_id = any(${[lost.id, buyer.id]})`
  expect(await tablesThatName(lost.id)).toContain('search_alert')

  await backstage.runChore('lostVisitors')
  // The answers to calls are kept for some minutes.
  expect((await tablesThatName(lost.id)).filter((name) => name !== 'kept_answer')).toEqual([])
  expect(await tablesThatName(buyer.id)).toEqual(expect.arrayContaining(['person', 'tolvane_user', 'topic']))
  expect((await present.call('tolvane:get_myself')).priv_user._id).toBe(present.id)
})
