import { type ChatFeed, RECORDS_OF_ROW } from '../../../contract/deals/chatRecords'
import type { RecordOf } from '../../../contract/records'
import { reference } from '../../../contract/values'
import type { ChatFeedFilter } from '../../../contract/wire/channels'
import { keyPath, type Predicate, type Query } from '../../../contract/wire/query'
import { recordQuery } from '../../data/road/recordQuery'
import type { ListName } from './chatFeed'

export type Row = RecordOf<'chat_feed'>

export const PAGE_SIZE = 50

const KNOWN_FEED_TYPES: ChatFeed['feed_type'][] = ['search_alert', 'normal', 'group', 'direct', 'tolvanebot']

export const filterKnownFeedTypes = (rows: readonly Row[]) =>
  rows.filter((row) => KNOWN_FEED_TYPES.includes(row.feed_type))

// A row is stored once, and may stand in several lists. It is in "selling" if its listing is mine. Whether it is in
// "active" only the back end knows, so `filter_type` notes that. A save without that field leaves the note as it is.

export const listedIn = (row: Row, filters: readonly ChatFeedFilter[]): Row => ({
  ...row,
  shouldDisplay: true,
  filter_type: filters.includes('active') ? 'active' : undefined,
})

export const droppedFrom = (row: Row, filter: ChatFeedFilter): Row =>
  filter === 'active' ? { ...row, filter_type: 'all' } : { ...row, shouldDisplay: false }

const INCLUDED = [...RECORDS_OF_ROW, 'direct_topic_left_tolvane_user', 'direct_topic_right_tolvane_user']

export function localChatFeedPageQuery(myId: string, list: ListName, before?: Date): Query<'chat_feed'> {
  const me = reference('tolvane_user', myId)
  const ofFilter = { all: {}, active: { filter_type: 'active' }, selling: { product_owner: me } }
  const { predicate, ...query } = recordQuery('chat_feed', {
    where: {
      tolvane_user: me,
      is_archived: list.chatFeedStatus === 'archived',
      shouldDisplay: true,
      ...ofFilter[list.chatFeedFilterType],
    },
    sort: [['_updated_at', 'desc']],
    limit: PAGE_SIZE,
  })
  const older: Predicate | undefined = before && ['lt', keyPath('_updated_at'), before]
  return {
    ...query,
    predicate: predicate && older ? ['and', predicate, older] : predicate,
    include: Object.fromEntries(INCLUDED.map((key) => [key, keyPath(key)])),
  }
}
