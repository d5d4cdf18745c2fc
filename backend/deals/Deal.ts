import type { Topic } from '../../contract/deals/chatRecords'
import { deriveTopicState } from '../../contract/deals/topicStates'
import { type Product, STATUS_SOLD } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { sameIds, typeless } from '../../contract/values'
import { publishRows } from '../chats/inboxRows'
import { type Draft, type Posting, postMessages } from '../chats/postMessages'
import type { Context } from '../context'
import type { Terms } from '../payPal/orderRows'
import { voidOrders } from '../payPal/orders'
import { setClock } from './clock'
import { timelineAfter } from './timeline'

export type Side = 'buyer' | 'owner'
export type Listing = RecordOf<'product'>

export const otherSide = (side: Side): Side => (side === 'buyer' ? 'owner' : 'buyer')

export const isSold = (listing: Listing) => (listing.product_status & STATUS_SOLD) !== 0

export const isRemoved = (listing: Listing) => listing.disabled || listing.is_shutdown

type Details = Omit<Draft, 'senderId' | 'type' | 'content'> & { content?: string | number }

/** In changes to a chat or a listing, null removes the field. */
function asUpdate<Fields extends object>(changes: Partial<Fields>) {
  const remove = Object.keys(changes).filter((name) => Reflect.get(changes, name) === null)
  const kept = Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== null))
  return [kept as Partial<Fields>, { remove: remove as (keyof Fields)[] }] as const
}

export const changeListing = ({ records }: Context, listing: Listing, changes: Partial<Product>) =>
  records.update(listing, ...asUpdate<Product>(changes))

/** One chat and its listing while a step works on them. What it sets and says is written by `save`. */
export class Deal {
  private changes: Partial<Topic> = {}
  private readonly drafts: Draft[] = []
  private stored: RecordOf<'topic'>

  constructor(
    readonly context: Context,
    public chat: RecordOf<'topic'>,
    public listing: Listing,
    readonly now = new Date(),
  ) {
    this.stored = chat
  }

  /** Typeless. */
  idOf(side: Side): string {
    return typeless(this.chat[`product_${side}`].id)
  }

  seenBy(side: Side) {
    const meTypedId = this.chat[`product_${side}`].id
    return deriveTopicState({ meTypedId, product: this.listing, topic: this.chat })
  }

  get price(): number {
    return this.chat.counterValue
  }

  get isShipping(): boolean {
    return this.chat.transaction_method === 'shipping'
  }

  get isHandedOver(): boolean {
    return this.chat.buyer_confirm_exchanged && this.chat.owner_confirm_exchanged
  }

  /** The listing as a whole went to this buyer, not one unit of its stock. */
  get hasListing(): boolean {
    return isSold(this.listing) && sameIds(this.listing.buyer?.id, this.chat.product_buyer.id)
  }

  get terms(): Terms {
    return {
      product_id: this.listing._id,
      buyer_id: this.idOf('buyer'),
      amount: this.price,
      currency: this.listing.currency,
      method: this.chat.transaction_method ?? 'face_to_face',
    }
  }

  /** The id of the payment by which the buyer has paid for the deal, or the empty text. */
  get payment(): string {
    return this.chat.paypal_order_status?.transaction_id ?? ''
  }

  set(changes: Partial<Topic>): void {
    const moves = changes.state !== undefined && changes.state !== this.stored.state
    const all = moves ? { ...changes, prev_state: this.stored.state } : changes
    this.changes = { ...this.changes, ...all }
    this.chat = { ...this.chat, ...all }
  }

  say(side: Side, type: Draft['type'], { content = '', ...details }: Details = {}): void {
    this.drafts.push({ ...details, type, senderId: this.idOf(side), content: String(content) })
  }

  async changeListing(changes: Partial<Product>): Promise<void> {
    this.listing = await changeListing(this.context, this.listing, changes)
  }

  /** Ends the buyer's unpaid orders. */
  async voidOrders(): Promise<void> {
    await voidOrders(this.context, this.terms)
    this.set({ has_paypal_order: false })
  }

  /** Saves a step of the deal itself, which starts the time to wait anew and enters the timeline. */
  async saveStep(posting: Posting): Promise<RecordOf<'message'>[]> {
    const isUndone = this.changes.timeline?.length === 0
    const messages = await this.save(posting)
    const steps = messages.filter(({ type }) => type !== 'system:paypal_benefits')
    if (isUndone || steps.length === 0) return messages
    const timeline = timelineAfter(this.chat, steps)
    this.stored = this.chat = await this.context.records.update(this.chat, { timeline })
    return messages
  }

  /** Writes the chat, posts what was said and tells all members. */
  async save(posting: Posting = {}): Promise<RecordOf<'message'>[]> {
    const { context } = this
    if (Object.keys(this.changes).length > 0) {
      const changes = { ...this.changes, auto_settlement_date: await setClock(this) }
      this.chat = await context.records.update(this.chat, ...asUpdate<Topic>(changes))
      this.changes = {}
    }
    const { chat, messages } = await postMessages(context, this.chat, this.drafts.splice(0), posting)
    if (messages.length === 0) await publishRows(context, [chat._id])
    this.stored = this.chat = chat
    return messages
  }
}
