import { test } from 'vitest'
import { begunChat } from '../../testing/chats'
import { registeredPerson } from '../../testing/people'
import { openAndroid, takesNotifications } from './androidPhone'

test('a notification that outlasts the app starts it again in its chat', async () => {
  const { seller, buyer, write } = await begunChat()
  const phone = await openAndroid({ as: seller })
  await takesNotifications(seller)
  phone.native.putAway()
  await write(buyer, 'Is it still there?')
  const tapped = await phone.until(() => phone.native.outside.notifications[0], 'a notification')

  phone.stop()
  const restarted = await openAndroid({ ...phone.setup, tapped })
  await restarted.see('Type a message')
  await restarted.see('Is it still there?')
})

test('a camera that was refused for good is found again in the settings', async () => {
  const phone = await openAndroid({
    as: await registeredPerson(),
    permissions: { location: 'granted', notifications: 'granted', camera: 'refused' },
  })
  await phone.press('List')
  await phone.press('Tap to enable your camera')
  await phone.press('Go to Settings')
  phone.setup.permissions.camera = 'granted'
  phone.native.takeOut()
  await phone.press('Take a photo')
  await phone.see('Next')
})
