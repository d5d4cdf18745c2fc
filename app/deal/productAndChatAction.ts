import { likeProduct, unlikeProduct } from './likes'
import * as dealOperations from './steps/dealOperations'

/** Everything that a screen does to a listing and its chats. Other actions import the single creators. */
export const productAndChatAction = {
  ...dealOperations,
  likeProduct,
  unlikeProduct,
}
