import { expect, test } from 'vitest'
import type { PrivUser } from '../../../contract/people/peopleRecords'
import { startAppWithSession } from '../../../testing/app/appSession'
import { runSql } from '../../../testing/backstage'
import { AT_SEA, registeredPerson } from '../../../testing/people'
import { updateGeoIP } from '../../data/appLevel/appAction'
import { updateLastKnownGeolocation } from '../../data/appLevel/geolocationAction'
import { crashReporter } from './crashReporter'
import { bypassCheckingTagEvent, initEventTracking, tagEvent } from './trackEventAction'

async function startReporting(account: Partial<PrivUser> = {}) {
  const me = await registeredPerson({ account })
  const { dispatch } = await startAppWithSession({ as: me, location: { countryCode: 'GB' } })
  async function getReady() {
    await dispatch(updateGeoIP())
    await dispatch(updateLastKnownGeolocation(AT_SEA, { source: 'geoip' }))
    await dispatch(initEventTracking())
  }
  const arrived = async (kind: 'track' | 'crash') => {
    const rows = await runSql<{ content: unknown }>`
      select content from report where person_id = ${me.id} and kind = ${kind}`
    return rows.map(({ content }) => content)
  }
  return { me, dispatch, getReady, arrived }
}

test('an early event arrives once the person and the place are known', async () => {
  const { me, dispatch, getReady, arrived } = await startReporting()
  dispatch(tagEvent('Joined', { via: 'link', group_token: 's3cret' }))
  await getReady()

  const attributes = {
    via: 'link',
    group_token: '[redacted]',
    user_id: me.id,
    tln_country: 'GB',
    tln_city: 'London',
    geo_location_latitude: AT_SEA.lat,
    geo_location_longitude: AT_SEA.lng,
  }
  await expect.poll(() => arrived('track')).toEqual([{ name: 'Joined', attributes }])
})

test('a crash report arrives without secrets; no event of a person who has opted out does', async () => {
  const { me, dispatch, getReady, arrived } = await startReporting({ track_skygear: false })
  dispatch(tagEvent('Early'))
  await getReady()
  dispatch(tagEvent('Later'))
  dispatch(bypassCheckingTagEvent('Stuck'))

  await crashReporter.install()
  const failure = new Error('GET /join?token=s3cret failed')
  crashReporter.captureExceptionWithLineTag(failure, 'Page#onPress error', { accessToken: me.token })

  await expect
    .poll(() => arrived('crash'))
    .toMatchObject([{ exception: { values: [{ value: 'Page#onPress error' }] } }])
  const report = JSON.stringify(await arrived('crash'))
  expect(report).toContain('app_version')
  expect(report).not.toMatch(new RegExp(`s3cret|${me.token}`))
  expect(await arrived('track')).toEqual([])
})
