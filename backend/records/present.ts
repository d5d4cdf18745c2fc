import { blurred, LISTING_BLUR_METRES, PERSON_BLUR_METRES } from '../../contract/blur'
import { type AnyRecord, isRecord, type RecordOf, type RecordType } from '../../contract/records'
import { isAsset, type Reference, sameIds, typeless } from '../../contract/values'
import { toWireBy } from '../../contract/wire/wire'
import { assetUrl } from '../assets/assets'
import type { Context } from '../context'
import { identifier, sql } from '../database/sql'
import { countUnchattedInterest } from '../listings/interest'
import { isOnSale } from '../listings/onSale'
import { SUPPORT_ID } from '../seed/basics'
import { gatherRecords, referencesOf } from './includes'

/** What is known of the person who gets a reply, as far as the records in it need. */
interface Viewer {
  is(person: Reference | { id: string } | undefined): boolean
  account?: RecordOf<'priv_user'>
  likedProductIds: Set<string>
  joinedGroupIds: Set<string>
  /**
   * The typed ids of the item chats in which the viewer is buyer or owner. Only those are looked up whose messages tell
   * an address.
   */
  ownDealIds: Set<string | undefined>
  /** How many interested people have no chat yet, by own listing. */
  unchattedInterest: Map<string, number>
}

/** Returns what the viewer may see of a record, or nothing. */
type View<Type extends RecordType> = (record: RecordOf<Type>, viewer: Viewer) => RecordOf<Type> | undefined

/** Address parts that say no more than the blurred point does. */
const COARSE_ADDRESS_PARTS = new Set(['countryCode', 'city', 'locality', 'sublocality', 'neighborhood'])

/** How others see somebody whose account is not active. Name and picture stay, for the chats with this person. */
const HIDDEN_SHOP = {
  disabled: true,
  introduction: undefined,
  website_url: undefined,
  profileCoverPic: undefined,
}

/** What others no longer see of a listing that was shut down. The app shows words of its own instead. */
const CLOSED_LISTING = { name: '', description: '', specific_data: null }

/** Each of the three may name a single house. */
const NO_ADDRESS = { street: undefined, location: undefined, postal_code: undefined }

const ownOnly = <Own extends { id: string }>(record: Own, viewer: Viewer) =>
  viewer.is(record) ? record : undefined

/** Where a parcel goes is for buyer and owner alone. */
const withoutAddress = <Plain extends object>(value: Plain): Plain =>
  JSON.parse(JSON.stringify(value, (key, part) => (key === 'shipping_address' ? undefined : part)))

/** The preview of a chat without the name of somebody else who has bought the item. */
function withoutActualBuyer(metadata: string | undefined) {
  if (!metadata?.includes('system:item_sold')) return metadata
  const preview = JSON.parse(metadata)
  for (const role of ['', '_seller', '_buyer'])
    if (preview[`type${role}`] === 'system:item_sold') preview[`content${role}`] = ''
  return JSON.stringify(preview)
}

/** A type that is not listed is seen whole by whoever is sent it. */
const VIEWS: { [Type in RecordType]?: View<Type> } = {
  priv_user: ownOnly,
  a_user: ownOnly,
  search_alert: (alert, viewer) => (viewer.is(alert.owner ?? alert.a_owner) ? alert : undefined),

  tolvane_user(user, viewer) {
    const account = viewer.is(user) ? viewer.account : undefined
    const isHidden = (user.active_state ?? 'active') !== 'active' && !viewer.is(user)
    return {
      ...user,
      ...(isHidden && HIDDEN_SHOP),
      is_official: user._id === SUPPORT_ID || undefined,
      updatedBy: viewer.is(user) ? user.updatedBy : undefined,
      active_state: account?.active_state,
      rating_dialog_displayed_count: account?.rating_dialog_displayed_count,
      personalizedFeedEnabled: account?.personalized_feed_enabled,
      new_item_notification_enabled: account?.new_item_notification_enabled,
    }
  },

  product(stored, viewer) {
    const product = {
      ...stored,
      isSavingCompleted: true,
      sellingStatus: isOnSale(stored) ? 1 : 0,
      isLikedByMe: stored.isLikedByMe ?? viewer.likedProductIds.has(stored._id),
    }
    if (viewer.is(product.owner))
      return Object.assign(product, { interest_unchat_count: viewer.unchattedInterest.get(stored._id) ?? 0 })
    const isBuyer = !!product.buyer && viewer.is(product.buyer)
    const blur = product.$record_type === 'mutual_aid' ? PERSON_BLUR_METRES : LISTING_BLUR_METRES
    const parts = product.grg_addr_components
    return Object.assign(product, product.is_shutdown && CLOSED_LISTING, {
      // It would tell who has just written to the owner, or made an offer.
      updatedBy: undefined,
      // A swindler could write to the owner in the buyer's name.
      ...(!isBuyer && { buyer: undefined, $transient: { ...product.$transient, buyer: undefined } }),
      geo: product.display_geo ?? (product.geo && blurred(product.geo, blur)),
      // The owner may have chosen the place by its street and number.
      location: parts ? (parts.sublocality ?? parts.neighborhood ?? parts.city) : product.location,
      grg_addr_components:
        parts && Object.fromEntries(Object.entries(parts).filter(([part]) => COARSE_ADDRESS_PARTS.has(part))),
      interest_unchat_count: undefined,
    })
  },

  mutual_aid: (post, viewer) =>
    viewer.is(post.owner) ? post : { ...post, ...NO_ADDRESS, geo: blurred(post.geo, PERSON_BLUR_METRES) },

  topic(topic, viewer) {
    if (viewer.is(topic.product_owner)) return topic
    const metadata = withoutActualBuyer(topic.metadata)
    const forBuyer = {
      ...topic,
      metadata,
      cached_message: topic.cached_message_type === 'system:item_sold' ? '' : topic.cached_message,
      buyer_distance: undefined,
      buyer_shared_location: undefined,
    }
    if (viewer.is(topic.product_buyer)) return forBuyer
    return {
      ...forBuyer,
      paypal_order_status: undefined,
      timeline: topic.timeline && withoutAddress(topic.timeline),
      metadata: metadata && JSON.stringify(withoutAddress(JSON.parse(metadata))),
    }
  },

  rating: (rating) => ({ ...rating, topic: undefined }),

  message: (message, viewer) => ({
    ...message,
    content: message.type === 'system:item_sold' && !viewer.is(message.sender) ? '' : message.content,
    sender_geo: undefined,
    sender_shared_location: undefined,
    message_data: viewer.ownDealIds.has(message.topic?.id)
      ? message.message_data
      : message.message_data && withoutAddress(message.message_data),
  }),

  group(group, viewer) {
    if (group.is_public || viewer.joinedGroupIds.has(group._id)) return group
    const { recordType, id, _id, createdAt, updatedAt, name, image, member_count } = group
    return { recordType, id, _id, createdAt, updatedAt, name, image, member_count }
  },
}

/** What goes along with every listing, and so is worth converting once only. */
const looksTheSameToAll = (record: AnyRecord, viewer: Viewer) =>
  !record.$transient &&
  (record.recordType === 'category' || (record.recordType === 'tolvane_user' && !viewer.is(record)))

const commonWireForms = new WeakMap<AnyRecord, unknown>()

async function loadViewer(context: Context, id: string | undefined, records: AnyRecord[]): Promise<Viewer> {
  const is: Viewer['is'] = (person) => id !== undefined && sameIds(person?.id, id)

  /** The ids of those records of `type` in the reply that a row of `ties`, such as a like, ties to the viewer. */
  async function tied(type: RecordType, ties: RecordType) {
    // A feed has looked up its reader's likes already.
    const ids = records.flatMap((record) =>
      record.recordType === type && !('isLikedByMe' in record) ? [record._id] : [],
    )
    if (!id || ids.length === 0) return new Set<string>()
    const rows = await context.query<{ id: string }>(
      sql`
      select ${identifier(type)} as id from ${identifier(ties)}
      where tolvane_user = ${typeless(id)} and ${identifier(type)} = any(${ids})`.prepared(),
    )
    return new Set(rows.map((row) => row.id))
  }

  const self = records.find((record) => record.recordType === 'tolvane_user' && is(record))
  const ownListings = records.filter((record) => record.recordType === 'product' && is(record.owner))
  const [shipments, unchattedInterest, account, likedProductIds, joinedGroupIds] = await Promise.all([
    context.records.getMany(
      'topic',
      records.flatMap(
        (it) => (it.recordType === 'message' && it.message_data?.shipping_address && it.topic?.id) || [],
      ),
    ),
    countUnchattedInterest(
      context,
      ownListings.map(({ _id }) => _id),
    ),
    self && context.records.get('priv_user', self._id),
    tied('product', 'product_like'),
    tied('group', 'group_tolvane_user'),
  ])
  const ownDeals = shipments.filter((topic) => is(topic.product_owner) || is(topic.product_buyer))
  return {
    is,
    unchattedInterest,
    account,
    likedProductIds,
    joinedGroupIds,
    ownDealIds: new Set(ownDeals.map((topic) => topic.id)),
  }
}

/**
 * The wire form of a value for one person. Every reply and every published payload passes through here:
 * records lose what that person may not see and gain those they refer to, assets get their addresses. The
 * number of queries does not grow with the number of records.
 */
export async function present(context: Context, viewerId: string | undefined, value: unknown) {
  const gathered = await gatherRecords(context.records, value)
  const viewer = await loadViewer(context, viewerId, [...gathered.values()])

  const includedBy = (record: AnyRecord | undefined, prefix = '') =>
    Object.fromEntries(
      (record ? referencesOf(record) : []).map(([field, { id }]) => [prefix + field, gathered.get(id)]),
    )

  function wireRecord(stored: AnyRecord) {
    const view = VIEWS[stored.recordType] as View<RecordType> | undefined
    const record = view ? view(stored, viewer) : stored
    if (!record) return undefined
    const directChat = record.recordType === 'chat_feed' && record.direct_topic
    const sides = directChat ? includedBy(gathered.get(directChat.id), 'direct_topic_') : {}
    const _transient = show({ ...includedBy(record), ...sides, ...record.$transient })
    return Object.assign(toWireBy(record, show) as object, { _transient })
  }

  function show(part: unknown): unknown {
    if (Array.isArray(part)) return part.map(show).filter((item) => item !== undefined)
    if (isAsset(part)) return toWireBy({ ...part, url: assetUrl(context.settings, part.name) }, show)
    if (!isRecord(part)) return toWireBy(part, show)
    if (!looksTheSameToAll(part, viewer)) return wireRecord(part)
    if (!commonWireForms.has(part)) commonWireForms.set(part, wireRecord(part))
    return commonWireForms.get(part)
  }

  return show(value)
}
