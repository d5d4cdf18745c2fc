import { randomUUID } from 'node:crypto'
import type { StepName } from '../backend/deals/transitions'
import { SUPPORT_ID } from '../backend/seed/basics'
import type { DealReply, TransactionMethod } from '../contract/deals/deals'
import type { RecordOf } from '../contract/records'
import { reference, typeless } from '../contract/values'
import { records } from './backstage'
import { type Offer, openMarket } from './market'
import { type Client, type Person, registeredPerson } from './people'

// Deals made through the server's own functions and PayPal's stand-in pages, up to any stage.

const MESSAGE_KEYS = [
  ...['offer', 'reject', 'accept', 'cancel', 'deal', 'exchanged', 'rated', 'thanks'].map(
    (it) => `${it}_system_message_id`,
  ),
  ...['', 'request_', 'benefits_', 'thanks_', 'offer_system_', 'reject_system_'].map(
    (it) => `${it}message_typeless_id`,
  ),
  'rating_id',
]

export interface StepTerms {
  /** The price that this step offers, or that of the offer which it answers. */
  price?: number
  method?: TransactionMethod
  /** How many offers of the other side were on the screen. */
  offerCount?: number
  /** The words of a rating; without any it is a thumbs-up. */
  comment?: string
}

/** A request that fits every step: each server function drops the keys that are not its own. */
export function stepRequest(
  name: StepName,
  productId: string,
  topicId: string | undefined,
  terms: StepTerms = {},
) {
  const { price, method = 'face_to_face', offerCount, comment } = terms
  const ratingType = comment ? 'comment' : 'thumb'
  const now = new Date().toISOString()
  return {
    ...Object.fromEntries(MESSAGE_KEYS.map((key) => [key, randomUUID()])),
    product_id: productId,
    product_typeless_id: productId,
    topic_id: topicId,
    topic_typeless_id: topicId,
    counter_value: price,
    sold_price: price,
    offer_count: offerCount,
    transaction_method: method,
    message_created_at: now,
    benefits_created_at: now,
    message_type: name.includes('CancelItem') ? 'system:cancel_exchange' : 'system:confirm_exchange',
    rating_type: ratingType,
    rating_rating_type: ratingType,
    rating_content: comment ?? '',
  }
}

/** Posts the form of a stand-in page, and returns the address to which that leads. */
export async function submitPage(address: string | undefined, fields: Record<string, string> = {}) {
  const reply = await fetch(address ?? '', {
    method: 'POST',
    body: new URLSearchParams(fields),
    redirect: 'manual',
  })
  return { status: reply.status, leadsTo: reply.headers.get('location') }
}

/** What the app sends once PayPal has led back to this address. */
export const merchantIn = (address: string | null) => ({
  merchant_id: new URL(address ?? '', 'https://pay.test').searchParams.get('merchantIdInPayPal') ?? '',
})

export async function linkPayPal(person: Client, { refusesPayments = false } = {}) {
  const { action_url } = await person.call('tolvane:paypal_connect')
  const unverified = refusesPayments ? { unverified: 'on' } : undefined
  const { leadsTo } = await submitPage(action_url, { email: 'payee@example.com', ...unverified })
  return (await person.call('tolvane:paypal_verify', merchantIn(leadsTo))).priv_user
}

export const SHIPPING_FORM = {
  name: 'Robin Tester',
  street: '1 Mill Lane',
  town: 'Leeds',
  postcode: 'LS1 1AA',
}

/** One buyer's deal about one listing. Its chat exists from the first step on. */
export class TestDeal {
  topicId?: string

  constructor(
    readonly listing: RecordOf<'product'>,
    readonly seller: Person,
    readonly buyer: Person,
  ) {}

  async take(by: Client, name: StepName, terms?: StepTerms): Promise<DealReply> {
    const args = [stepRequest(name, this.listing._id, this.topicId, terms)]
    const reply = await by.post<DealReply>('fn', { name: `tolvane:${name}`, args })
    this.topicId = reply.topics?.[0]?._id
    return reply
  }

  byBuyer = (name: StepName, terms?: StepTerms) => this.take(this.buyer, name, terms)

  bySeller = (name: StepName, terms?: StepTerms) => this.take(this.seller, name, terms)

  /** Lets the buyer pay at PayPal's stand-in. Returns the address of the order's page. */
  async approveOrder({ price = PRICE, method = 'face_to_face' }: StepTerms = {}) {
    const terms = { product_typeless_id: this.listing._id, counter_value: price, transaction_method: method }
    const { approve_url = '' } = await this.buyer.call('tolvane:buyer_create_paypal_order', terms)
    await submitPage(approve_url, SHIPPING_FORM)
    return approve_url
  }

  removeListing = () =>
    this.seller.call('tolvane:removeListedProduct_v2', {
      product_typeless_id: this.listing._id,
      reason: 'keep',
      remark: {},
    })

  relist = ({ fromChat = true } = {}) =>
    this.seller.call('tolvane:relistProduct_v2', {
      product_id: this.listing._id,
      ctx_topic_id: (fromChat && this.topicId) || null,
      ctx_relist_system_message_id: randomUUID(),
    })

  storedChat = () => records.require('topic', this.topicId ?? '')

  storedListing = () => records.require('product', this.listing._id)

  /** The messages of the deal's chat, the oldest first. */
  messages = () => records.find('message', { topic: reference('topic', this.topicId ?? '') })

  /** The messages in short, such as "buyer offer 30", but for what Support writes about the money. */
  async story(): Promise<string[]> {
    const who = (id?: string) => (id === this.buyer.reference.id ? 'buyer' : 'seller')
    return (await this.messages())
      .filter(({ sender }) => typeless(sender?.id) !== SUPPORT_ID)
      .map(({ sender, type, content }) =>
        `${who(sender?.id)} ${type.replace('system:', '')} ${content}`.trim(),
      )
  }

  async reach(stage: Stage): Promise<this> {
    const [before, step] = STAGES[stage]
    if (before) await this.reach(before as Stage)
    await step(this)
    return this
  }
}

/** The price of every offer that leads to a stage. */
export const PRICE = 30

async function offerByPayPal(deal: TestDeal, method: TransactionMethod) {
  await linkPayPal(deal.seller)
  await deal.approveOrder({ method })
  await deal.byBuyer('buyer_propose_paypal_offer', { price: PRICE, method })
}

async function sellerOffersPayPal(deal: TestDeal) {
  await linkPayPal(deal.seller)
  await deal.bySeller('seller_propose_paypal_offer', { price: PRICE })
}

/** Each stage: the stage before it, and the step that leads on from there. */
const STAGES = {
  offered: [null, (deal) => deal.byBuyer('buyerProposeOffer_v2', { price: PRICE })],
  open: ['offered', (deal) => deal.bySeller('sellerRejectOffer_v2')],
  sellerOffered: ['open', (deal) => deal.bySeller('sellerProposeOffer_v2', { price: PRICE })],
  agreed: ['offered', (deal) => deal.bySeller('sellerAcceptOffer_v2')],
  buyerConfirmed: ['agreed', (deal) => deal.byBuyer('buyerConfirmItemExchanged_v3')],
  sellerConfirmed: ['agreed', (deal) => deal.bySeller('sellerConfirmItemExchanged_v3')],
  exchanged: ['buyerConfirmed', (deal) => deal.bySeller('sellerConfirmItemExchanged_v3')],
  sellerRated: ['exchanged', (deal) => deal.bySeller('sellerRate_v3')],
  ended: ['sellerRated', (deal) => deal.byBuyer('buyerRate_v3')],
  payPalOffered: [null, (deal) => offerByPayPal(deal, 'face_to_face')],
  sellerOfferedPayPal: ['open', sellerOffersPayPal],
  toBePaid: ['sellerOfferedPayPal', (deal) => deal.byBuyer('buyerAcceptOffer_v2')],
  paid: ['payPalOffered', (deal) => deal.bySeller('sellerAcceptOffer_v2')],
  paidAndReceived: ['paid', (deal) => deal.byBuyer('buyer_exchanged_in_person')],
  paidAndHandedOver: ['paid', (deal) => deal.bySeller('seller_exchanged_in_person')],
  shippingOffered: [null, (deal) => offerByPayPal(deal, 'shipping')],
  paidForShipping: ['shippingOffered', (deal) => deal.bySeller('sellerAcceptOffer_v2')],
  shipped: ['paidForShipping', (deal) => deal.bySeller('seller_shipped')],
  askedToCancel: ['shipped', (deal) => deal.byBuyer('request_cancel_deal')],
} satisfies Record<string, [string | null, (deal: TestDeal) => Promise<unknown>]>

export type Stage = keyof typeof STAGES

/** Two new people and a listing for 50, with their deal at this stage or not begun. */
export async function dealAt(stage?: Stage, offer: Offer = {}): Promise<TestDeal> {
  const { seller, reader, post } = await openMarket()
  const deal = new TestDeal(await post('Garden bench', { price: 50, ...offer }), seller, reader)
  return stage ? deal.reach(stage) : deal
}

/** A seller whose deals, each with another buyer, were rated by both sides. The oldest comes first. */
export async function sellerWithRatings(count: number) {
  const market = await openMarket()
  const dealWithSeller = async (name: string) =>
    new TestDeal(await market.post(name), market.seller, await registeredPerson())
  const deals: TestDeal[] = []
  for (let number = 1; number <= count; number++)
    deals.push(await (await dealWithSeller(`Sold thing ${number}`)).reach('ended'))
  return { ...market, deals, dealWithSeller }
}
