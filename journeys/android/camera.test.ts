import { test } from 'vitest'
import { registeredPerson } from '../../testing/people'
import { openAndroid } from './androidPhone'

test('the bar of a clip shows how long the camera has filmed, not how long the button was held', async () => {
  const phone = await openAndroid({ as: await registeredPerson() })
  await phone.press('List')
  await phone.press('Switch to video')
  await phone.press('Hold to record', 1000)
  const widthOfClip = () =>
    phone.native.seenViews().find(({ view }) => view.props.testID === 'segment')?.box.width ?? 0
  // The film lasts 3.2 seconds, and the whole bar stands for 15.
  await phone.until(() => Math.round(widthOfClip()) === Math.round((390 * 3.2) / 15), 'the clip in the bar')
})
