import { type TypedId, typeless } from '../../../contract/values'
import { callFunction, passing } from './functionWrappers'

export const submitMutualAid = passing('tolvane:mutual_aid:submit_mutual_aid')
export const deleteMutualAid = passing('tolvane:mutual_aid:delete_mutual_aid')

/** By its id in either form. Null asks for my own post. */
export const mutualAidById = (id: string | null) =>
  callFunction('tolvane:mutual_aid:query_mutual_aid_by_id', typeless(id))

export const mutualAidsStartDirectTopic = (postTypedId: TypedId<'mutual_aid'>) =>
  callFunction('tolvane:mutual_aid:start_direct_topic', { mutual_aid_id: typeless(postTypedId) })
