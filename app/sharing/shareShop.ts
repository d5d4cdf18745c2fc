import { type TypedId, typeless } from '../../contract/values'
import { v2_getUserLink } from '../data/shareLinks'
import type { Thunk } from '../store/action'
import { getMyTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { inBackground } from '../store/inBackground'
import { showSharePanel } from './SharePanel'
import { shareAction } from './shareAction'

/** Offers the ways to hand on the link to a person's shop. */
export const shareShop =
  (userTypedId: TypedId<'tolvane_user'>): Thunk =>
  (dispatch, getState) => {
    const isMine = userTypedId === getMyTypedId(getState())
    // A browser shares only straight after a press, so the link must be at hand by then.
    inBackground(() => v2_getUserLink({ channel: 'copy', item: { _id: typeless(userTypedId) } }))
    showSharePanel({
      mfKeyTitle: isMine ? 'view.share.title.profile' : 'view.share.title.profile.others',
      onShare(channel) {
        const user = getEntity(getState(), 'tolvane_user', userTypedId)
        return user && dispatch(shareAction.shareUser(channel, user, isMine))
      },
    })
  }
