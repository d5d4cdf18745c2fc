import { test } from 'vitest'

import { openMarket } from '../../testing/market'
import { exampleSeller, routeSamples } from '../../testing/routeSamples'
import { openAndroid } from './androidPhone'

test('links open the app at their place, and Back leads from there to the feed and out of the app', async () => {
  const { seller, post } = await openMarket()
  const linkTo = async (name: string) => {
    const { _id } = await post(name)
    return (await seller.call('tolvane:shortenUrl', 'product', _id, { utm_campaign: 'ProductLink' }))
      .short_url
  }
  const phone = await openAndroid({ launchUrl: await linkTo('Paper kite') })
  await phone.see('Paper kite')
  phone.native.openLink(await linkTo('Tin drum'))
  await phone.see('Tin drum')

  phone.native.pressBack()
  await phone.see('Recently Added')
  const leave = () => {
    phone.native.pressBack()
    return phone.native.outside.hasLeft
  }
  await phone.until(leave, 'the app to be left')
})

test('a chat makes room for the keyboard, which Back takes away before it leaves the chat', async () => {
  const me = await exampleSeller()
  const [phone, samples] = await Promise.all([openAndroid({ as: me }), routeSamples(me)])
  await phone.until(() => phone.texts.includes('Discover'), 'the feed')
  await phone.openRoute('ITEM_CHAT_PAGE', samples.ITEM_CHAT_PAGE)
  const inputBottom = () => {
    const input = phone.native.seenViews().find(({ view }) => phone.native.hintOf(view) === 'Type a message')
    return input ? input.box.top + input.box.height : 0
  }
  const isInSight = (keyboardHeight: number) => () =>
    inputBottom() > 700 - keyboardHeight && inputBottom() < 844 - keyboardHeight

  await phone.until(isInSight(0), 'the input')
  await phone.press('Type a message')
  await phone.until(isInSight(300), 'the input above the keyboard')
  phone.native.pressBack()
  await phone.until(isInSight(0), 'the input at the bottom')
  phone.native.pressBack()
  await phone.see('Recently Added')
})
