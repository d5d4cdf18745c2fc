import type { TypedId } from '../../contract/values'
import { push } from '../navigation/navigationAction'
import { store } from '../store/currentStore'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

/** `etAttrFrom` tells analytics which list led there. */
export const openGroup = (groupTypedId: TypedId<'group'>, etAttrFrom?: string) =>
  store.dispatch(push(PAGE_NAMES.GROUP_DETAIL_PAGE, { groupTypedId, etAttrFrom }))
