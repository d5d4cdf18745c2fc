import type { TypedId } from '../../contract/values'
import { push } from '../navigation/navigationAction'
import { TolvaneUserNavBarTitleView } from '../people/TolvaneUserNavBarTitleView'
import { store } from '../store/currentStore'
import { getMyTypedId } from '../store/currentUser'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

/** A person as a page's title, leading to their shop, their ratings and their followers. `via` is for analytics. */
export function PersonTitle({
  tolvaneUserTypedId,
  via,
}: {
  tolvaneUserTypedId: TypedId<'tolvane_user'>
  via: string
}) {
  const openProfile = () => store.dispatch(push(PAGE_NAMES.PROFILE_PAGE, { userTypedId: tolvaneUserTypedId }))
  const openFollowers = () =>
    store.dispatch(
      push(PAGE_NAMES.FOLLOW_LIST_PAGE, {
        tolvaneUserTypedId,
        isMyProfile: tolvaneUserTypedId === getMyTypedId(store.getState()),
        followType: 'follower',
        etFollowActionAttributeVia: 'followers list',
        etFollowAttrVia: via,
      }),
    )
  return (
    <TolvaneUserNavBarTitleView
      tolvaneUserTypedId={tolvaneUserTypedId}
      onTitlePress={openProfile}
      onImagePress={openProfile}
      onIconProductPress={openProfile}
      onIconThumbUpPress={() => store.dispatch(push(PAGE_NAMES.TRUST_LIST_PAGE, { tolvaneUserTypedId }))}
      onIconFollowerPress={openFollowers}
    />
  )
}
