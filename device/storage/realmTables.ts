/** A "json" column is a text that holds a reference, a point, an asset, a list or a map. */
type ValueType = 'string' | 'json' | 'double' | 'int' | 'bool' | 'date'
export type Column = { type: ValueType } | { type: 'link'; table: string }

export interface TableSchema {
  name: string
  primaryKey: string
  properties: Readonly<Record<string, Column>>
}

/** Column names by type, separated by white space; and for each link column the table it leads to. */
type Declaration = { [Type in ValueType]?: string } & { links?: Record<string, string> }

function table(name: string, primaryKey: string, { links = {}, ...values }: Declaration): TableSchema {
  const properties: Record<string, Column> = { _recordType: { type: 'string' } }
  for (const [type, names] of Object.entries(values) as [ValueType, string][]) {
    for (const column of names.trim().split(/\s+/)) properties[column] = { type }
  }
  for (const [column, target] of Object.entries(links)) properties[column] = { type: 'link', table: target }
  return { name, primaryKey, properties }
}

/** Holds the fields of a record that have no column of their own, so that a record comes back whole. */
export const OTHER_FIELDS = '_otherFields'

/** The column that holds what a record included under the key. */
export const includedColumn = (key: string) => `_ref_${key}`

/** A table of back-end records. `includes` names reference fields and the table of what they refer to. */
function recordTable(
  name: string,
  { includes = {}, ...own }: Omit<Declaration, 'links'> & { includes?: Record<string, string> },
): TableSchema {
  return table(name, '_id', {
    ...own,
    string: `_id ${own.string ?? ''}`,
    date: `createdAt updatedAt ${own.date ?? ''}`,
    json: `${OTHER_FIELDS} ${Object.keys(includes).join(' ')} ${own.json ?? ''}`,
    links: Object.fromEntries(Object.entries(includes).map(([key, target]) => [includedColumn(key), target])),
  })
}

const USER = 'tolvane_user'

const tables = [
  recordTable(USER, {
    string: 'introduction display_full_name display_first_name',
    json: 'profilePic profileCoverPic',
    double: 'dealCount thumbsUpCount friend_count',
    bool: 'disabled',
  }),
  recordTable('a_user', { string: 'lastLocation', json: 'geo', double: 'timezone_offset friend_count' }),
  recordTable('category', { string: 'name', double: 'category_order' }),
  recordTable('product', {
    string: 'name productDescription location currency',
    json: 'geo firstProductImage first_video_asset thumbnail thumnail',
    double: `price likeCount sellingStatus acceptedCounterOffer firstImageHeight firstImageWidth glance_view
      _ref_distance`,
    bool: 'isSavingCompleted disabled is_first_media_video isLikedByMe',
    includes: { category: 'category', buyer: USER, seller: USER, owner: USER },
  }),
  recordTable('product_promotion', {}),
  recordTable('product_promotion_plan', {}),
  recordTable('keyword', { string: 'name' }),
  recordTable('product_keyword', { json: 'product', includes: { keyword: 'keyword' } }),
  recordTable('topic', {
    string: `product_id product_buyer_id product_owner_id state cached_message cached_message_type
      cached_message_sender_id timestamp metadata`,
    json: 'first_message_id last_message_id',
    double: `buyer_message_count owner_message_count active counterValue counter_offer_count
      seller_counter_offer_count`,
    bool: 'disabled buyer_confirm_exchanged owner_confirm_exchanged buyer_rated owner_rated',
    date: 'owner_last_seen buyer_last_seen sold_at',
    includes: { product: 'product', product_buyer: USER, product_owner: USER },
  }),
  recordTable('direct_topic', { includes: { left_tolvane_user: USER, right_tolvane_user: USER } }),
  recordTable('group', {
    string: 'name groupDescription',
    json: 'image',
    bool: 'disabled',
    date: 'last_active_at',
  }),
  recordTable('group_topic', {
    string: 'cached_message cached_message_type metadata',
    json: 'first_message_id last_message_id',
    includes: { group: 'group', cached_sender: USER },
  }),
  recordTable('rating', {
    string: 'ratingType content ownerId senderId',
    bool: 'system_generated',
    includes: { owner: USER, sender: USER, product: 'product', other_rating: 'rating' },
  }),
  recordTable('message', {
    string: 'topic_id type content image_type image_data',
    json: 'direct_topic image message_data prev_message_id',
    double: 'image_height image_width counter_offer_count',
    bool: 'hasError',
    includes: {
      topic: 'topic',
      group_topic: 'group_topic',
      sender: USER,
      rating: 'rating',
      product: 'product',
    },
  }),
  recordTable('chat_feed', {
    string: 'feed_type filter_type',
    double: 'cached_message_count',
    bool: 'is_archived shouldDisplay',
    includes: {
      tolvane_user: USER,
      a_user: 'a_user',
      topic: 'topic',
      product: 'product',
      product_owner: USER,
      product_buyer: USER,
      group: 'group',
      group_topic: 'group_topic',
      cached_group_message_sender: USER,
      direct_topic: 'direct_topic',
      direct_topic_left_tolvane_user: USER,
      direct_topic_right_tolvane_user: USER,
      search_alert: 'search_alert',
    },
  }),
  recordTable('search_alert', {
    string: 'search_keyword geo_text currency',
    json: 'geo_location categories',
    double: 'geo_distance min_price max_price',
    bool: 'enabled price_enabled category_enabled',
    includes: { owner: USER, a_owner: 'a_user' },
  }),
  table('productListSortOrder', '_id', {
    string: '_id feed_type sortBy typed_id product_id liked_by',
    int: 'order',
    bool: 'isPromoted',
    links: { product: 'product', promotion: 'product_promotion' },
  }),
  table('trending_search', 'order', { string: 'raw_search_phrase', double: 'doc_count', int: 'order' }),
  table('follow', 'id', { string: 'id left_tolvane_user_id right_tolvane_user_id' }),
  table('followee', 'id', { string: 'id left_skygear_user_id right_tolvane_user_id' }),
]

export const localDatabaseSchema: ReadonlyMap<string, TableSchema> = new Map(
  tables.map((schema) => [schema.name, schema]),
)
