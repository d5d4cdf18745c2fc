/**
 * Each record type has a table of its name: the envelope in columns, everything else in `fields`, in wire
 * form. A field that is searched or joined by has a generated column of its name too; that of a reference
 * holds the typeless id, a point becomes `<field>_lat` and `<field>_lng`. The record store finds the columns
 * by itself, so a later migration may add more with `addColumns`.
 */
const columnKinds = {
  ref: (field: string) => [generated(field, 'text', `split_part(fields->'${field}'->>'$id', '/', 2)`)],
  text: (field: string) => [generated(field, 'text', `fields->>'${field}'`)],
  number: (field: string) => [generated(field, 'float8', `(fields->>'${field}')::float8`)],
  integer: (field: string) => [generated(field, 'integer', `(fields->>'${field}')::integer`)],
  flag: (field: string) => [generated(field, 'boolean', `coalesce((fields->>'${field}')::boolean, false)`)],
  point: (field: string) =>
    ['lat', 'lng'].map((axis) =>
      generated(`${field}_${axis}`, 'float8', `(fields->'${field}'->>'$${axis}')::float8`),
    ),
}

type Columns = Record<string, keyof typeof columnKinds>

const generated = (name: string, type: string, expression: string) =>
  `"${name}" ${type} generated always as (${expression}) stored`

const definitionsOf = (columns: Columns) =>
  Object.entries(columns).flatMap(([field, kind]) => columnKinds[kind](field))

export const addColumns = (type: string, columns: Columns) =>
  definitionsOf(columns)
    .map((definition) => `alter table "${type}" add column ${definition};`)
    .join('\n')

/** `unique` and `index` list keys, each as the names of its columns with spaces between them. */
function recordTable(
  type: string,
  columns: Columns = {},
  { unique = [], index = [] }: { unique?: string[]; index?: string[] } = {},
): string {
  const on = (key: string) => `on "${type}" ("${key.replaceAll(' ', '", "')}");`
  return [
    `create table "${type}" (
      _id text primary key,
      _created_at timestamptz(3) not null,
      _updated_at timestamptz(3) not null,
      _owner_id text not null,
      _updated_by text not null,
      _access jsonb not null,
      ${['fields jsonb not null', ...definitionsOf(columns)].join(', ')}
    );`,
    ...unique.map((key) => `create unique index ${on(key)}`),
    ...index.map((key) => `create index ${on(key)}`),
  ].join('\n')
}

export const recordTables = [
  'create extension if not exists cube; create extension if not exists earthdistance;',
  'create extension if not exists pg_trgm;',

  recordTable('options', { key: 'text' }, { unique: ['key'] }),
  recordTable('category', { key: 'text', category_order: 'number' }, { unique: ['key'] }),
  ...['web_item_name', 'web_root_name'].map((type) =>
    recordTable(
      type,
      { assign_name: 'text', entity_id: 'text' },
      { unique: ['assign_name'], index: ['entity_id'] },
    ),
  ),

  recordTable('tolvane_user', { is_anonymous: 'flag', disabled: 'flag', is_shutdown: 'flag' }),
  recordTable(
    'priv_user',
    { active_state: 'text', username: 'text', email: 'text' },
    { index: ['username', 'email'] },
  ),
  recordTable('a_user'),
  recordTable(
    'blocked_user',
    { block_by: 'text', block_user: 'text' },
    { unique: ['block_by block_user'], index: ['block_user'] },
  ),

  recordTable(
    'product',
    {
      owner: 'ref',
      category: 'ref',
      name: 'text',
      price: 'number',
      product_status: 'integer',
      disabled: 'flag',
      is_shutdown: 'flag',
      display_geo: 'point',
    },
    { index: ['owner _created_at', '_created_at'] },
  ),
  'create index on product using gist (ll_to_earth(display_geo_lat, display_geo_lng));',
  recordTable('productImage', { product: 'ref', order: 'integer' }, { index: ['product'] }),
  recordTable(
    'product_like',
    { product: 'ref', tolvane_user: 'ref' },
    { unique: ['product tolvane_user'], index: ['tolvane_user _created_at'] },
  ),
  recordTable('keyword', { name: 'text' }, { unique: ['name'] }),
  recordTable(
    'product_keyword',
    { product: 'ref', keyword: 'ref' },
    { unique: ['product keyword'], index: ['keyword'] },
  ),
  recordTable(
    'product_team',
    { product: 'ref', group: 'ref' },
    { unique: ['product group'], index: ['group'] },
  ),
  recordTable('product_promotion', { product: 'ref' }, { index: ['product'] }),
  recordTable('product_promotion_plan'),
  recordTable('relist_prompt', { tolvane_user: 'ref' }, { index: ['tolvane_user'] }),

  recordTable(
    'topic',
    { product: 'ref', product_owner: 'ref', product_buyer: 'ref', state: 'text' },
    { unique: ['product product_buyer'], index: ['product_owner', 'product_buyer'] },
  ),
  recordTable(
    'topic_tolvane_user',
    { topic: 'ref', tolvane_user: 'ref' },
    { unique: ['topic tolvane_user'], index: ['tolvane_user'] },
  ),
  recordTable(
    'direct_topic',
    { left_tolvane_user: 'ref', right_tolvane_user: 'ref', a_user: 'ref' },
    { unique: ['left_tolvane_user right_tolvane_user'], index: ['right_tolvane_user', 'a_user'] },
  ),
  recordTable(
    'message',
    { topic: 'ref', group_topic: 'ref', direct_topic: 'ref' },
    { index: ['topic _created_at', 'group_topic _created_at', 'direct_topic _created_at'] },
  ),
  recordTable(
    'chat_feed',
    { tolvane_user: 'ref', topic: 'ref', group_topic: 'ref', direct_topic: 'ref', is_archived: 'flag' },
    {
      unique: ['topic tolvane_user', 'group_topic tolvane_user', 'direct_topic tolvane_user'],
      index: ['tolvane_user _updated_at'],
    },
  ),
  recordTable(
    'rating',
    { owner: 'ref', sender: 'ref', product: 'ref' },
    { index: ['owner _created_at', 'product'] },
  ),

  recordTable('group', { name: 'text', is_public: 'flag', disabled: 'flag', geo: 'point' }),
  recordTable('group_topic', { group: 'ref' }, { unique: ['group'] }),
  ...['group_tolvane_user', 'group_blocked_tolvane_user'].map((type) =>
    recordTable(
      type,
      { group: 'ref', tolvane_user: 'ref' },
      { unique: ['group tolvane_user'], index: ['tolvane_user'] },
    ),
  ),

  recordTable(
    'search_alert',
    { owner: 'ref', a_owner: 'ref', enabled: 'flag' },
    { index: ['owner', 'a_owner'] },
  ),
  recordTable('mutual_aid', { owner: 'ref', geo: 'point' }, { unique: ['owner'] }),
  ...['flaggedProduct', 'flaggedUser', 'help_grow_tolvane', 'nps_survey'].map((type) => recordTable(type)),
].join('\n')
