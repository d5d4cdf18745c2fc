import { test } from 'vitest'
import { begunChat } from '../../testing/chats'
import { offerFromListing, openStall, sees } from '../deals/dealSteps'
import { offerInPerson, openAndroid, takesNotifications } from './androidPhone'

test('a seller who is away hears of an offer from a browser, taps the notification and accepts', async () => {
  const stall = await openStall()
  const [sam, bea] = await Promise.all([openAndroid({ as: stall.seller }), stall.visitor('Bea')])
  await takesNotifications(stall.seller)
  sam.native.putAway()
  await offerFromListing(bea, 20)
  await sam.until(() => sam.native.outside.notifications.length, 'a notification')
  sam.native.tapNotification()

  await sam.see('The buyer offered you £20 cash')
  await sam.press('Accept')
  await sees(bea, 'Congrats! Sam accepted your £20 cash in person offer')
  await sam.see('You have sold')
})

test('a message that comes to an open chat is shown and read out, also one that came while the network was gone', async () => {
  const { seller, buyer, write } = await begunChat()
  const phone = await openAndroid({ as: seller })
  await phone.press('Chats')
  await phone.press(/Hello$/)
  await phone.see('Type a message')
  await phone.see('Hello')
  await write(buyer, 'Is it still there?')
  await phone.see('Is it still there?')
  await phone.until(
    () => phone.native.outside.announced.at(-1)?.includes('Is it still there?'),
    'the phone to say so',
  )

  phone.native.setOnline(false)
  await write(buyer, 'I could come today')
  phone.native.setOnline(true)
  await phone.see('I could come today')
})

test('a buyer with large type finds beside the keyboard what an offer asks for, and sends it', async () => {
  const { buyer } = await begunChat()
  const phone = await openAndroid({ as: buyer, width: 360, height: 740, fontScale: 1.3 })
  await phone.press('Chats')
  await phone.press(/Hello$/)
  await offerInPerson(phone, 'Cash')
  await phone.see(/^You offered .*20/)
})
