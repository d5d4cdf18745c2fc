import { cacheLike } from '../../feeds/lists/feedCache'
import { getMyTypelessId } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_PRODUCT_LIKE_STATE_CHANGED } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { stopAll, type Watcher } from './watcher'

/** Keeps the hearts of the pages on the device as the person left them. */
export const watchCachedLikes: Watcher = ({ getState }) =>
  stopAll(
    eventBus.addListener(ACTION_PRODUCT_LIKE_STATE_CHANGED, (productTypedId, isLiked) =>
      inBackground(() => cacheLike(productTypedId, isLiked ? getMyTypelessId(getState()) : null)),
    ),
  )
