import { expect, test } from 'vitest'
import { keyPath } from '../../contract/wire/query'
import { records } from '../../testing/backstage'
import { dealAt, type Stage, stepRequest, TestDeal } from '../../testing/deals'
import { anonymousPerson, type Person, refusal, registeredPerson } from '../../testing/people'
import { referenceTo } from '../../testing/storedRecords'
import { type StepName, TRANSITIONS } from './transitions'

/** These name a listing, and act in the caller's own chat about it. */
const OPENING: StepName[] = ['buyerProposeOffer_v2', 'buyerQuickBuy_v2', 'buyer_propose_paypal_offer']

const ORDERS = ['buyer_refund_and_create_paypal_order', 'buyer_retrieve_paypal_order_url'] as const
const OF_LISTING = ['removeListedProduct_v2', 'relistProduct_v2']
const STEPS = Object.keys(TRANSITIONS) as StepName[]

// These lists go by the names of the steps, not by the table under test.
const BUYERS = [
  ...STEPS.filter((name) => /^buyer|^(request|cancel)_pick_up/.test(name)),
  ...ORDERS,
  'buyer_create_paypal_order',
]
const SELLERS = [...STEPS.filter((name) => /^seller|^(accept|reject)_pick_up/.test(name)), ...OF_LISTING]
const IN_A_CHAT = [...STEPS.filter((name) => !OPENING.includes(name)), ...ORDERS, ...OF_LISTING]

function attempt(deal: TestDeal, by: Person, name: string) {
  const request = {
    ...stepRequest(name as StepName, deal.listing._id, deal.topicId, { price: 30 }),
    reason: 'keep',
    remark: {},
    ctx_topic_id: deal.topicId,
    ctx_relist_system_message_id: 'any',
  }
  return by.post('fn', { name: `tolvane:${name}`, args: [request] })
}

test.each<Stage>(['offered', 'toBePaid', 'paid', 'exchanged'])(
  'at "%s" every step is refused to whoever is not its side',
  async (stage) => {
    const deal = await dealAt(stage, { inventory_state: 'ever_green' })
    const rival = await new TestDeal(deal.listing, deal.seller, await registeredPerson()).reach('offered')
    const member = await registeredPerson()
    const before = [await deal.storedChat(), await deal.storedListing()] as const
    await records.insert('topic_tolvane_user', {
      topic: referenceTo(before[0]),
      tolvane_user: member.reference,
    })

    const outsiders = [rival.buyer, member, await registeredPerson(), await anonymousPerson()]
    const refused: [Person, string[]][] = [
      [deal.seller, BUYERS],
      [deal.buyer, SELLERS],
      ...outsiders.map((person): [Person, string[]] => [person, IN_A_CHAT]),
    ]
    for (const [person, names] of refused) {
      for (const name of names)
        await expect(attempt(deal, person, name), name).rejects.toMatchObject(refusal('NotAllowed'))
    }
    expect([await deal.storedChat(), await deal.storedListing()]).toEqual(before)
    expect(await rival.buyer.query('topic', { _id: before[0]._id })).toEqual([])
  },
)

test('a member of the chat sees neither the payment nor the address', async () => {
  const [deal, member] = await Promise.all([dealAt('shipped'), registeredPerson()])
  const chat = await deal.storedChat()
  await records.insert('topic_tolvane_user', { topic: referenceTo(chat), tolvane_user: member.reference })
  const seenBy = async (person: Person) =>
    JSON.stringify([
      await person.query('topic', { _id: chat._id }),
      await person.call('tolvane:chatFetchMessages', { chat_typed_id: chat.id, limit: 50 }),
    ])
  expect(await seenBy(deal.seller)).toMatch(/Mill Lane/)
  expect(await seenBy(member)).not.toMatch(/Mill Lane|net_amount/)
})

test('who has bought something is told to its seller, and to nobody who has missed it', async () => {
  const deal = await dealAt('offered')
  const name = 'Beatrix Secret'
  await records.update({ recordType: 'tolvane_user', _id: deal.buyer.id }, { display_full_name: name })
  const rival = await new TestDeal(deal.listing, deal.seller, await registeredPerson()).reach('offered')
  await deal.bySeller('sellerAcceptOffer_v2')
  const chat = await rival.storedChat()
  const listingSeenBy = async (person: Person) =>
    JSON.stringify(
      await person.query('product', { _id: deal.listing._id }, { include: { buyer: keyPath('buyer') } }),
    )
  const chatSeenBy = async (person: Person) =>
    JSON.stringify([
      await person.query('topic', { _id: chat._id }),
      await person.call('tolvane:chatFetchMessages', { chat_typed_id: chat.id, limit: 50 }),
    ])
  expect(await Promise.all([listingSeenBy(deal.seller), chatSeenBy(deal.seller)])).toEqual([
    expect.stringContaining(name),
    expect.stringContaining(name),
  ])
  const secrets = new RegExp(`${name}|${deal.buyer.id}`)
  for (const person of [rival.buyer, await registeredPerson()])
    expect(await listingSeenBy(person)).not.toMatch(secrets)
  expect(await chatSeenBy(rival.buyer)).not.toMatch(secrets)
})
