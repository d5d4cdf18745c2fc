import { likeProduct, unlikeProduct } from './likes'

/** Everything that a screen does to a listing and its chats. Other actions import the single creators. */
export const productAndChatAction = {
  likeProduct,
  unlikeProduct,
}
