import { createSelector, lruMemoize } from 'reselect'
import { type DealView, type DerivedTopicState, deriveTopicState } from '../../../contract/deals/topicStates'
import type { MaybeTypedId, TypedId } from '../../../contract/values'

export const makeSelectDerivedTopicState = (): ((view: DealView) => DerivedTopicState) =>
  createSelector(
    [(view: DealView) => view.meTypedId, (view: DealView) => view.product, (view: DealView) => view.topic],
    (meTypedId, product, topic) => deriveTopicState({ meTypedId, product, topic }),
    { memoize: lruMemoize },
  )

/** The id under which a chat lives until the back end has made its topic. */
export const computeTempChatId = (
  productTypedId: MaybeTypedId<'product'>,
  meTypedId: MaybeTypedId<'tolvane_user'>,
  themTypedId: MaybeTypedId<'tolvane_user'>,
): TypedId<'topic'> =>
  `temp_topic/${[productTypedId, meTypedId, themTypedId].map((id) => (id ?? 'null').replaceAll('/', '-')).join('-')}`
