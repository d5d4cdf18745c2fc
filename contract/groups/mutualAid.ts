import type { MutualAid } from '../people/peopleRecords'
import type { RecordOf } from '../records'
import type { AnyPoint, NoReply } from '../values'

export type MutualAidInput = Pick<
  MutualAid,
  'country_code' | 'city' | (keyof MutualAid & `help_with_${string}`)
> & {
  geo: AnyPoint
  /** The names of two uploaded pictures. */
  screenshot: string
  screenshot_share: string
  detailed_location: Pick<MutualAid, 'postal_code' | 'location' | 'street'>
}

export interface MutualAidFunctions {
  /** Makes or replaces the caller's one post, which keeps its id. */
  'tolvane:mutual_aid:submit_mutual_aid': (post: MutualAidInput) => { mutual_aid: RecordOf<'mutual_aid'> }
  'tolvane:mutual_aid:delete_mutual_aid': () => NoReply
  /** Null asks for the caller's own post. */
  'tolvane:mutual_aid:query_mutual_aid_by_id': (id: string | null) => RecordOf<'mutual_aid'> | NoReply
  'tolvane:mutual_aid:start_direct_topic': (request: { mutual_aid_id: string }) => RecordOf<'direct_topic'>
}
