import { expect, test } from 'vitest'
import { geoPoint } from '../../contract/values'
import { records, runSql } from '../../testing/backstage'
import { AT_SEA, anonymousPerson, registeredPerson, stranger } from '../../testing/people'

test('the version check and the clock need no session, and no list of arguments', async () => {
  expect(await stranger().call('tolvane:isVersionSupport_v2', 'android', '1.0.0')).toMatchObject({
    is_supported: true,
  })
  for (const args of [undefined, [], [{}]]) {
    expect(await stranger().post('fn', { name: 'tolvane:getServerTimeInSec', args })).toEqual({
      message: 'OK',
      server_time: expect.closeTo(Date.now() / 1000, -2),
    })
  }
})

test.each([
  ['device', true],
  ['geoip', false],
] as const)('a position from the %s is kept; verified: %s', async (geo_source, location_verified) => {
  const [person, geo] = [await anonymousPerson(), AT_SEA]
  const settings = { timezone_offset: -60, preferred_languages: ['en-GB'], app_version: '1.0.0' }
  await person.call('tolvane:sync_device_settings', { ...settings, geo, geo_source })
  await person.call('tolvane:sync_device_settings', settings)

  expect(await runSql`select lat, lng from person where id = ${person.id}`).toEqual([geo])
  expect(await records.get('a_user', person.id)).toMatchObject({ geo: geoPoint(geo), timezone_offset: -60 })
  expect(await records.get('tolvane_user', person.id)).toMatchObject({ location_verified })
})

test('a person is active while connected, else since their last call', async () => {
  const [person, asker] = await Promise.all([registeredPerson(), anonymousPerson()])
  const idle = async () => (await asker.call('tolvane:get_user_last_active_diff', person.id)).last_active_diff
  const leave = () =>
    runSql`update person set last_seen_at = now() - interval '1 hour' where id = ${person.id}`

  await leave()
  expect(await idle()).toBeGreaterThanOrEqual(3600)
  await person.query('options')
  expect(await idle()).toBeLessThan(60)
  const listener = await person.subscribe()
  await leave()
  expect(await idle()).toBe(0)
  await listener.close()
})

test('people come in the order asked, and only the own record has copies of private fields', async () => {
  const [me, other] = await Promise.all([registeredPerson(), registeredPerson()])
  const { tolvane_users } = await me.call('tolvane:queryUsersByIds', {
    tolvaneUserTypedIds: [other.reference.id, 'tolvane_user/nobody', me.reference.id],
  })

  expect(tolvane_users.map(({ _id, active_state }) => [_id, active_state])).toEqual([
    [other.id, undefined],
    [me.id, 'active'],
  ])
})
