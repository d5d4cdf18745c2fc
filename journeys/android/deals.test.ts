import { test } from 'vitest'
import { offerFromListing, openStall, sees } from '../deals/dealSteps'
import { openAndroid, takesNotifications } from './androidPhone'

test('a seller who is away hears of an offer from a browser, taps the notification and accepts', async () => {
  const stall = await openStall()
  const [sam, bea] = await Promise.all([openAndroid({ as: stall.seller }), stall.visitor('Bea')])
  await takesNotifications(stall.seller)
  sam.native.putAway()
  await offerFromListing(bea, 20)
  await sam.until(() => sam.native.outside.notifications.length, 'a notification')
  sam.native.tapNotification()

  await sam.see('Bea offered you £20 cash')
  await sam.press('Accept')
  await sees(bea, 'Congrats! Sam accepted your £20 cash in person offer')
  await sam.see('You have sold')
})
