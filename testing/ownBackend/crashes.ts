import { randomInt, randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished } from 'vitest'
import { sql } from '../../backend/database/sql'
import type { Side } from '../../backend/deals/Deal'
import { attendToWaitingDeals } from '../../backend/deals/timeouts'
import { marksAsSold, mayTake, type StepName, TRANSITIONS } from '../../backend/deals/transitions'
import type { Order } from '../../backend/payPal/orderRows'
import { settlePayments } from '../../backend/payPal/payments'
import type { Settings } from '../../backend/settings'
import type { Backend } from '../../backend/startBackend'
import { deriveTopicState } from '../../contract/deals/topicStates'
import type { RecordOf } from '../../contract/records'
import { linkPayPal, SHIPPING_FORM, stepRequest, submitPage } from '../deals'
import type { openPayPal } from '../outside/payPalDouble'
import { type Person, Refused } from '../people'
import { referenceTo } from '../storedRecords'
import { backendProcesses } from './backendProcess'
import { listingOn, personOn } from './ownShop'
import { ownStorage } from './ownStorage'
import { startTestBackend } from './testBackend'

/**
 * How many steps to take. These few bring enough crashes to find what goes wrong at most of them; a rarer fault needs
 * more.
 */
const STEPS = Number(process.env.CRASH_STEPS ?? 250)
const stepsUntilCrash = () => randomInt(30, 90)
const BUYERS = 6
const STOCK = 4

const RACE_LOST =
  /^(unexpected_topic_state|product_sold|This payment has not been approved|PayPal (does not answer|could not take|has not confirmed|has yet to confirm|has not given back)|You have already bought this)/
/** Steps that are taken more often than others, or few deals would be paid. */
const ON_THE_WAY_TO_PAY: StepName[] = [
  'buyer_propose_paypal_offer',
  'sellerAcceptOffer_v2',
  'buyerAcceptOffer_v2',
  'buyer_pay_with_paypal',
]

const SALES = /^system:(accept|deal|(seller_)?pay_with_paypal(_shipping)?)$/
const PAYMENTS = /^system:(seller_)?pay_with_paypal/
const OFFERS = /^system:(offer|paypal_offer)/

/** Who takes the next step. If it were always both, a side that has to visit PayPal first would lose every race. */
const WHO_PRESSES: Side[][] = [['buyer', 'owner'], ['buyer'], ['owner']]

type Listing = RecordOf<'product'>
type Sides = Record<Side, Person>

/** A step that was answered, with the ids that it brought for its messages. */
type Outcome = { listingId: string; buyerId: string; ids: unknown[]; isTaken: boolean }

const outcomes: Outcome[] = []
const taken = () => outcomes.filter(({ isTaken }) => isTaken).length
let repeats = 0
/**
 * Whether enough steps were taken, and some call was repeated because the back end had been killed. The first kill can
 * come late, as it waits for money to be taken.
 */
const isEnough = () => taken() >= STEPS && repeats > 0

const anyOf = <Item>(items: Item[]) => items[randomInt(items.length || 1)]

/** Repeats a call until it is answered, as the app does, but with more patience. */
async function untilAnswered<Result>(attempt: () => Promise<Result>): Promise<Result> {
  for (let tries = 0; ; tries++) {
    try {
      return await attempt()
    } catch (error) {
      if (error instanceof Refused || tries > 1200) throw error
      if (tries === 0) repeats++
      await sleep(50)
    }
  }
}

function send<Result>(person: Person, name: string, request: object) {
  const callId = randomUUID()
  return untilAnswered(() => person.post<Result>('fn', { name: `tolvane:${name}`, args: [request] }, callId))
}

async function chatOf(reader: Person, listing: Listing, buyer: Person) {
  const parties = {
    product: referenceTo(listing),
    product_owner: listing.owner,
    product_buyer: buyer.reference,
  } as const
  return (await untilAnswered(() => reader.query('topic', parties)))[0]
}

/** Takes a random step out of those that this side's screen would offer. */
async function act(sides: Sides, side: Side, listing: Listing, chat: RecordOf<'topic'> | undefined) {
  const person = sides[side]
  const seen = deriveTopicState({ meTypedId: person.reference.id, product: listing, topic: chat })
  const offered = (Object.keys(TRANSITIONS) as StepName[]).filter(
    (name) =>
      !marksAsSold(name) &&
      TRANSITIONS[name].some((row) => mayTake(side, row) && row.from.some((it) => it === seen)),
  )
  const paying = offered.filter((it) => ON_THE_WAY_TO_PAY.includes(it))
  const name = chat
    ? anyOf(randomInt(2) && paying.length > 0 ? paying : offered)
    : side === 'buyer' && 'buyerProposeOffer_v2'
  if (!name) return
  const isOffer = /ropose|AndOffer|and_offer/.test(name)
  const price = isOffer ? randomInt(1, 500) : chat?.counterValue
  const method = name.includes('propose')
    ? anyOf(['shipping', 'face_to_face'] as const)
    : chat?.transaction_method
  const request = stepRequest(name, listing._id, chat?._id, { price, method: method ?? undefined })
  const outcome = {
    listingId: listing._id,
    buyerId: sides.buyer.id,
    ids: Object.values(request),
    isTaken: true,
  }
  try {
    if (name === 'buyer_propose_paypal_offer' || name === 'buyer_pay_with_paypal') {
      const { approve_url } = await send<{ approve_url: string }>(
        person,
        'buyer_create_paypal_order',
        request,
      )
      await untilAnswered(() => submitPage(approve_url, SHIPPING_FORM))
    }
    await send(person, name, request)
  } catch (error) {
    expect((error as Error).message, name).toMatch(RACE_LOST)
    outcome.isTaken = false
  }
  outcomes.push(outcome)
}

/** Lets one side or both take steps until the deal is over, and goes on to the next listing. */
async function haggle(sides: Sides, listings: Listing[]) {
  for (const listing of listings) {
    for (let round = 0; round < 40 && !isEnough(); round++) {
      const chat = await chatOf(sides.buyer, listing, sides.buyer)
      if (chat ? ['state_ended', 'state_item_sold_to_other'].includes(chat.state) : round > 0) break
      await Promise.all(anyOf(WHO_PRESSES)?.map((side) => act(sides, side, listing, chat)) ?? [])
    }
  }
}

/** Checks the state of a chat against what its messages say. Returns how many offers the buyer has made. */
async function checkChat(sides: Sides, chat: RecordOf<'topic'>, orders: Order[]) {
  const read = async (person: Person) =>
    (
      await person.call('tolvane:chatFetchMessages', { chat_typed_id: chat.id, limit: 200 })
    ).messages.reverse()
  const messages = await read(sides.buyer)
  const inShort = ({ id, type, content }: RecordOf<'message'>) => [id, type, content]
  expect((await read(sides.owner)).map(inShort)).toEqual(messages.map(inShort))
  expect([...messages.map((it) => it.prev_message_id?.id), chat.last_message_id?.id]).toEqual([
    undefined,
    ...messages.map(({ id }) => id),
  ])

  const stored = new Set<unknown>(messages.map(({ _id }) => _id))
  for (const { listingId, buyerId, ids, isTaken } of outcomes) {
    if (listingId === chat.product_id && buyerId === chat.product_buyer_id)
      expect(ids.some((id) => stored.has(id))).toBe(isTaken)
  }

  let [sold, price] = [false, 0]
  for (const { type, content } of messages) {
    if (SALES.test(type)) expect(sold, 'sold twice').toBe(false)
    sold ||= SALES.test(type)
    if (OFFERS.test(type) || type === 'system:deal') price = Number(content)
    if (/^system:(reject|cancel_offer|item_sold)$/.test(type)) price = 0
    if (/^system:((accept_)?cancel_deal|auto_settlement)$/.test(type)) [sold, price] = [false, 0]
  }
  expect(chat).toMatchObject({ sold, counterValue: price })

  const count = (types: RegExp) => messages.filter(({ type }) => types.test(type)).length
  const inState = (...states: string[]) => orders.filter(({ state }) => states.includes(state)).length
  const settled = inState('held', 'paid', 'refunded')
  // PayPal may refuse to give back the money of a deal, or have taken it for none.
  const left = orders.filter(({ state, capture_id }) => state === 'void' && capture_id).length
  expect(count(PAYMENTS)).toBeGreaterThanOrEqual(settled)
  expect(count(PAYMENTS)).toBeLessThanOrEqual(settled + left)
  expect(inState('held', 'paid')).toBe(chat.paypal_order_status ? 1 : 0)
  // A deal may be cancelled before PayPal has paid out.
  const paidOut = orders.filter(({ state, method }) => state === 'paid' && method === 'face_to_face').length
  expect(count(/paypal_transferred/)).toBeGreaterThanOrEqual(paidOut)
  expect(count(/paypal_transferred/)).toBeLessThanOrEqual(count(/buyer_exchanged_in_person/))
  return messages.filter(({ type, sender }) => OFFERS.test(type) && sender?.id === chat.product_buyer.id)
    .length
}

async function openShop(settings: Partial<Settings>) {
  // Systems give out only higher ports by themselves, so nobody takes this one while the back end is down.
  const backend = await startTestBackend({ ...settings, port: randomInt(20_000, 30_000) })
  const owner = await personOn(backend)
  await linkPayPal(owner)
  const many = <Item>(length: number, make: () => Promise<Item>) => Promise.all(Array.from({ length }, make))
  const buyers = await many(BUYERS, () => personOn(backend))
  const listings = await many(STEPS / 10, () =>
    listingOn(backend, owner, { inventory_state: 'quantity', inventory: STOCK }),
  )
  await backend.stop()
  return { owner, buyers, listings, port: new URL(backend.url).port }
}

/** Makes the clock finish at once what the last crash left undone. Returns the orders as they are then. */
async function settledOrders({ services }: Backend) {
  const { query } = services.database
  await expect
    .poll(
      async () => {
        await query(sql`update paypal_order set due_at = now() where due_at is not null`)
        await query(sql`update paypal_order set awaited_at = now() where awaited_at is not null`)
        await settlePayments(services)
        await attendToWaitingDeals(services)
        return query(
          sql`select id, state, begun from paypal_order where due_at is not null or awaited_at is not null`,
        )
      },
      { timeout: 60_000 },
    )
    .toEqual([])
  return query<Order>(sql`select * from paypal_order`)
}

type PayPal = Awaited<ReturnType<typeof openPayPal>>

/**
 * Six buyers and a seller take steps of deals at random, while the back end is killed again and again. They pay at the
 * given double of PayPal, or else at the back end's own stand-in. Checks that no step was lost or doubled, and returns
 * what is left.
 */
export async function dealThroughCrashes(payPal?: PayPal, faults: Partial<PayPal['faults']> = {}) {
  // What the first try has noted is still there when a failed test is repeated.
  outcomes.length = repeats = 0
  const storage = await ownStorage()
  const settings = { ...storage.settings, payPal: payPal?.settings, exampleData: false }
  const { owner, buyers, listings, port } = await openShop(settings)
  Object.assign(payPal?.faults ?? {}, faults)
  const processes = backendProcesses({
    ...storage.variables,
    PORT: port,
    EXAMPLE_DATA: '0',
    ...payPal?.variables,
  })
  onTestFinished(async () => {
    await processes.killAll()
    await storage.remove()
  })

  let running = await processes.start()
  let isOver = false
  const haggling = Promise.all(buyers.map((buyer) => haggle({ owner, buyer }, listings))).finally(() => {
    isOver = true
  })
  async function crashNowAndThen() {
    for (let next = stepsUntilCrash(); !isOver; await sleep(randomInt(1, 40))) {
      if (taken() < next) continue
      // The worst moment is when money has been taken and nobody has heard of it.
      if (payPal) await Promise.race([payPal.nextTaking(), haggling])
      await running.end('SIGKILL')
      running = await processes.start()
      next = taken() + stepsUntilCrash()
    }
  }
  await Promise.all([haggling, crashNowAndThen()])
  expect(taken()).toBeGreaterThanOrEqual(STEPS)
  expect(repeats).toBeGreaterThan(0)

  await running.end('SIGKILL')
  if (payPal) payPal.faults.moods = 0
  const backend = await startTestBackend({ ...settings, port: Number(port) })
  onTestFinished(backend.stop)
  const orders = await settledOrders(backend)

  const chats: RecordOf<'topic'>[] = []
  for (const listing of listings) {
    let [sold, offers] = [0, 0]
    for (const buyer of buyers) {
      const chat = await chatOf(buyer, listing, buyer)
      if (!chat) continue
      const { $transient: _, ...asBuyerSees } = chat
      expect(await chatOf(owner, listing, buyer)).toMatchObject(asBuyerSees)
      const own = orders.filter((order) => order.product_id === listing._id && order.buyer_id === buyer.id)
      offers += await checkChat({ owner, buyer }, chat, own)
      sold += Number(chat.sold)
      chats.push(chat)
    }
    const [now] = await owner.query('product', { _id: listing._id })
    expect(now).toMatchObject({ inventory: STOCK - sold, offer_count: offers })
    expect(now?.product_status === 1).toBe(sold < STOCK)
  }
  const finished = chats.filter((chat) => chat.buyer_confirm_exchanged && chat.owner_confirm_exchanged)
  expect(finished).not.toEqual([])
  expect((await owner.call('tolvane:get_myself')).tolvane_user).toMatchObject({
    dealCount: finished.length,
    preexchange_product_count: chats.filter(({ sold }) => sold).length - finished.length,
    thumbsUpCount: finished.filter(({ buyer_rated }) => buyer_rated).length,
  })
  return { orders, chats }
}
