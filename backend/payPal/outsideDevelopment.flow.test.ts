import { expect, onTestFinished, test } from 'vitest'
import { TestDeal } from '../../testing/deals'
import { listingOn, logInOn, personOn } from '../../testing/ownBackend/ownShop'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { refusal } from '../../testing/people'

test('outside development PayPal says that it is not there, also of what was begun before', async () => {
  const backend = await startTestBackend()
  onTestFinished(() => backend.stop())
  const owner = await personOn(backend)
  const begun = await new TestDeal(await listingOn(backend, owner), owner, await personOn(backend)).reach(
    'payPalOffered',
  )
  const pages = [await begun.approveOrder(), (await owner.call('tolvane:paypal_connect')).action_url]

  backend.services.settings.development = false
  const deal = new TestDeal(
    begun.listing,
    await logInOn(backend, owner.id),
    await logInOn(backend, begun.buyer.id),
  )
  deal.topicId = begun.topicId
  const attempts = [
    () => deal.seller.call('tolvane:paypal_connect'),
    () => deal.approveOrder(),
    () => deal.byBuyer('buyer_propose_paypal_offer', { price: 31 }),
    () => deal.bySeller('sellerAcceptOffer_v2'),
  ]
  const told = { ...refusal('TellThePerson'), message: expect.stringContaining('PayPal is not available') }
  for (const attempt of attempts) await expect(attempt()).rejects.toMatchObject(told)
  for (const page of pages) expect((await fetch(page)).status).toBe(404)

  await deal.bySeller('seller_reject_paypal_offer')
  await deal.reach('agreed')
})
