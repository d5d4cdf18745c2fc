import { expect, test } from 'vitest'
import { geoPoint } from '../../contract/values'
import { openMarket } from '../../testing/market'
import { ownPlace } from '../../testing/people'
import { openAndroid } from './androidPhone'

test('who refuses the location is told the reason once, and finds the town that the network tells', async () => {
  const phone = await openAndroid({ permissions: { notifications: 'granted' }, refuses: ['location'] })
  await phone.press('Allow')
  await phone.until(() => phone.texts.includes('Tolvane works best with your location'), 'the reason')
  await phone.press("Don't Allow")
  await phone.see('Recently Added')
  expect(phone.setup.permissions.location).toBe('refused once')
})

test("satellites alone tell the place when Google's Location Accuracy is off", async () => {
  const place = await ownPlace()
  await (await openMarket(place)).post('Kite on a hill')
  const phone = await openAndroid({ position: geoPoint(place), hasLocationAccuracy: false })
  await phone.see('Kite on a hill')
})
