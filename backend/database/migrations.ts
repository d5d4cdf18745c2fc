import { chatTables } from '../chats/notices'
import { linkTables } from '../links/links'
import { interestTables } from '../listings/interest'
import { accountTables } from './accountTables'
import { activityTables } from './activityTables'
import { coreTables } from './coreTables'
import { feedTables, ringIndex } from './feedTables'
import { recordTables } from './recordTables'

/** Applied in this order, each once. One that has been released is never edited: add another. */
export const migrations: Record<string, string> = {
  recordTables,
  coreTables,
  activityTables,
  linkTables,
  firstData: 'create table first_data (part text primary key)',
  accountTables,
  feedTables,
  ringIndex,
  interestTables,
  chatTables,
}
