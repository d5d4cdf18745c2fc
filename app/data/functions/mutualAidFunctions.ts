import { typeless } from '../../../contract/values'
import { callFunction, passing } from './functionWrappers'

export const submitMutualAid = passing('tolvane:mutual_aid:submit_mutual_aid')
export const deleteMutualAid = passing('tolvane:mutual_aid:delete_mutual_aid')

/** Null asks for my own post. */
export const mutualAidById = (postTypedId: string | null) =>
  callFunction('tolvane:mutual_aid:query_mutual_aid_by_id', typeless(postTypedId))

export const mutualAidsStartDirectTopic = (postTypedId: string) =>
  callFunction('tolvane:mutual_aid:start_direct_topic', { mutual_aid_id: typeless(postTypedId) })
