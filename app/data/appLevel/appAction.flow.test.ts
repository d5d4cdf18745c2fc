import { expect, onTestFinished, test } from 'vitest'
import { sql } from '../../../backend/database/sql'
import { loggedLines } from '../../../device/reports/log'
import { startAppWithSession } from '../../../testing/app/appSession'
import { startApp } from '../../../testing/app/startApp'
import { records, runSql } from '../../../testing/backstage'
import { startTestBackend } from '../../../testing/ownBackend/testBackend'
import { registeredPerson, stranger } from '../../../testing/people'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getNetworkQueue } from '../../store/networkQueue'
import { storage } from '../../store/storage/storage'
import { backendClient } from '../road/backendClient'
import { checkCurrentVersionIsSupported, launchApp, updateGeoIP } from './appAction'
import { fetchDetailedLocation, updateLastKnownGeolocation } from './geolocationAction'
import { OptionsRecord } from './optionsRecord'

const PARIS = { lat: 48.8566, lng: 2.3522 }

test.each(['android', 'ios'] as const)('the version check on %s brings the switches', async (os) => {
  const { dispatch, getState } = await startApp({ os })
  const told = await stranger().call('tolvane:isVersionSupport_v2', os, '1.0.0')
  expect(await dispatch(checkCurrentVersionIsSupported())).toBe(true)
  expect(getState().app).toMatchObject({
    isAnonymousUserChatSupported: told.is_anonymous_user_chat_supported,
    isMutualAidActive: told.is_mutual_aid_active,
    isNHSBannerActive: told.is_nhs_banner_active,
  })
})

test('the options come without a session, and a broken one does not stop the start', async () => {
  // A back end of its own, since every other test reads the options too.
  const backend = await startTestBackend()
  onTestFinished(backend.stop)
  const onServer = {
    tolvanePinnedRatingLimit: '{oops',
    paypalCommission: '7',
    abTestSignupStep: '["b"]',
    productQueryDistanceInMeters: '8000',
  }
  await backend.services.transaction(async (context) => {
    await context.query(sql`delete from options`)
    for (const [key, value] of Object.entries(onServer))
      await context.records.insert('options', { key, value })
  })
  const { getState } = await startApp()
  await backendClient.configure({ apiKey: '', endPoint: new URL('/api/', backend.url).href })

  await OptionsRecord.init()
  expect(getState().options).toMatchObject({
    tolvanePinnedRatingLimit: 3,
    paypalCommission: '7',
    abTestSignupStep: 'b',
    productQueryDistanceInMeters: 5000,
  })
  expect(loggedLines().join()).toContain('tolvanePinnedRatingLimit')

  getNetworkQueue().drain()
  onTestFinished(() => getNetworkQueue().dropCurrentInstance())
  await expect.poll(storage.getProductQueryDistanceInMeters).toBe(8000)
})

test('the network address gives a country and a city, and a point its address', async () => {
  const { dispatch, getState } = await startApp()
  dispatch(action(ActionTypes.UPDATE_GEO_IP, { countryCode: '', city: '' }))
  await dispatch(updateGeoIP())
  expect(getState().app).toMatchObject({ fetchedGeoByIp: true, countryCode: 'GB', city: 'London' })
  expect(await dispatch(fetchDetailedLocation(PARIS))).toMatchObject({ countryCode: 'FR' })
})

test('a fresh position sets the currency, and reaches the back end with the settings of the device', async () => {
  const me = await registeredPerson()
  const { dispatch, getState } = await startAppWithSession({ as: me, languages: ['fr-FR', 'en'] })
  await dispatch(launchApp())
  await dispatch(updateLastKnownGeolocation(PARIS, { source: 'device' }))
  getNetworkQueue().drain()

  await expect.poll(() => getState().app).toMatchObject({ countryCodeByGPS: 'FR', currencySymbol: '€' })
  await expect.poll(() => records.get('tolvane_user', me.id)).toMatchObject({ location_verified: true })
  expect(await runSql`select preferred_languages, timezone_offset from person where id = ${me.id}`).toEqual([
    { preferred_languages: ['fr-FR', 'en'], timezone_offset: new Date().getTimezoneOffset() },
  ])
})
