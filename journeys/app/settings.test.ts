import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { records } from '../../testing/backstage'
import { TestDeal } from '../../testing/deals'
import { openMarket } from '../../testing/market'
import { holdCalls } from '../../testing/network'
import { ownPlace } from '../../testing/people'
import { inputBox, message, named, say } from '../deals/chatSteps'
import {
  chooseInMenu,
  finish,
  linkAccount,
  openStall,
  payPalWindow,
  pressInAlert,
  sees,
} from '../deals/dealSteps'
import { confirmAlert, field, openSettings } from '../people/signInSteps'
import { button, heading, openPhone } from '../phone/phone'

const toggle = (page: Page, name: string, checked: boolean) => page.getByRole('switch', { name, checked })
const option = (page: Page, name: string, checked: boolean) => page.getByRole('radio', { name, checked })

test('a choice whose save fails goes back, and one that is saved holds for whoever writes', async () => {
  const [seller, buyer, place] = [await named('Sam'), await named('Bea'), await ownPlace()]
  const [sam, bea] = await Promise.all([
    openPhone({ as: seller, place }),
    openPhone({ as: buyer, place, path: `/?v_ms_action=profile/${seller.id}` }),
  ])
  await openSettings(sam, 'android', 'Notification Settings')
  // Only these two fail: the start saves things too, and would raise alerts of its own.
  await sam.route('**/api/fn', (route) =>
    /new_item_notification_enabled|dm_control/.test(route.request().postData() ?? '')
      ? route.abort()
      : route.fallback(),
  )
  const release = await holdCalls(sam, 'tolvane:update_user')
  await toggle(sam, 'New items for sale nearby', true).tap()
  await toggle(sam, 'New items for sale nearby', false).waitFor()
  release()
  await confirmAlert(sam, 'internet connection')
  await toggle(sam, 'New items for sale nearby', true).waitFor()

  for (const name of ['Back', 'Chat Settings', /^Who can message me/]) await button(sam, name).tap()
  await option(sam, 'Nobody', false).tap()
  await confirmAlert(sam, 'internet connection')
  await option(sam, 'Everyone', true).waitFor()
  await button(bea, 'Hi').tap()
  await expect.poll(() => records.count('message', { sender: buyer.reference })).toBe(1)

  await sam.unrouteAll()
  await option(sam, 'Nobody', false).tap()
  await expect.poll(() => records.get('priv_user', seller.id)).toMatchObject({ dm_control: ['nobody'] })
  await say(bea, 'Still there?')
  await confirmAlert(bea, 'does not allows direct messages from anyone')
  expect(await inputBox(bea).inputValue()).toBe('Still there?')
  expect(await records.count('message', { sender: buyer.reference })).toBe(1)
})

test('a block hides the listings both ways on open phones, until it is lifted in the settings', async () => {
  const [market, seller, buyer] = await Promise.all([openMarket(), named('Sam'), named('Bea')])
  const [ofSam, ofBea] = [`Kite ${seller.id}`, `Drum ${buyer.id}`]
  await Promise.all([market.post(ofSam, { by: seller }), market.post(ofBea, { by: buyer })])
  const place = market.centre
  const [sam, bea] = await Promise.all([
    openPhone({ as: seller, place, path: `/?v_ms_action=profile/${buyer.id}` }),
    openPhone({ as: buyer, place }),
  ])
  const [drum, kite] = [button(sam, new RegExp(`^${ofBea},`)), button(bea, new RegExp(`^${ofSam},`))]
  for (const listing of [drum, kite]) await listing.waitFor()

  await chooseInMenu(sam, 'Block this user')
  for (const name of ['Confirm', 'OK']) await pressInAlert(sam, name)
  for (const listing of [drum, kite]) await listing.waitFor({ state: 'hidden' })

  await button(sam, 'Back').tap()
  await openSettings(sam, 'android', 'Blocked')
  await button(sam, /^Bea T./).tap()
  for (const name of ['Confirm', 'OK']) await pressInAlert(sam, name)
  await kite.waitFor()
  for (const name of ['Back', 'Open menu', 'Discover']) await button(sam, name).tap()
  await drum.waitFor()
})

test('a seller links PayPal at the second try, and can remove it while a payment is held', async () => {
  const { seller, listing } = await openStall()
  const sam = await openPhone({ as: seller, place: await ownPlace() })
  const connect = () => payPalWindow(sam, () => button(sam, 'Connect to PayPal').tap())
  await openSettings(sam, 'android', 'PayPal Settings')
  await finish(await connect(), 'Cancel')
  await linkAccount(await connect())
  await sees(sam, 'sam@example.com')

  const deal = await new TestDeal(listing, seller, await named('Bea')).reach('paid')
  await button(sam, 'Edit').tap()
  await sam.getByText('Remove this PayPal account').tap()
  await button(sam, 'Connect to PayPal').waitFor()
  await deal.byBuyer('buyer_exchanged_in_person')
})

test.each(['closed', 'loaded anew'])(
  "an account that is linked while the app's tab was %s needs no second visit",
  async (event) => {
    const sam = await openPhone({ as: await named('Sam') })
    await openSettings(sam, 'android', 'PayPal Settings')
    const page = await payPalWindow(sam, () => button(sam, 'Connect to PayPal').tap())
    await (event === 'closed' ? sam.close() : sam.reload())
    await linkAccount(page)
    if (event !== 'closed') await finish(page, 'Back to Tolvane')
    const app = event === 'closed' ? page : sam
    await openSettings(app, 'android', 'PayPal Settings')
    await sees(app, 'sam@example.com')
  },
)

test('feedback reaches the chat with support, and what was saved is found again', async () => {
  const market = await openMarket()
  const { id } = await market.post('Kite')
  const page = await openPhone({ as: market.reader, place: market.centre })
  await openSettings(page, 'android', 'Tell us how to improve', 'Done')
  await sees(page, 'Please fill in the field')
  await field(page, 'Tell us how to improve').fill('More kites')
  await button(page, 'Done').tap()
  await sees(page, 'Thanks for your suggestion')
  await button(page, 'Contact us').tap()
  await message(page, 'More kites').waitFor()

  await market.reader.call('tolvane:likeProduct', id)
  for (const name of ['Back', "Items I've Saved"]) await button(page, name).tap()
  await heading(page, 'Saved').waitFor()
  await button(page, /^Kite,/).waitFor()
})
