import { combineReducers } from 'redux'
import { anonymousUser } from '../account/anonymousUser'
import { authPendingAction } from '../account/authPendingAction'
import { privUser } from '../account/privUser'
import { entities } from '../data/entities'
import { messageSync } from '../data/messageSync'
import { feed } from '../feeds/feed'
import { productList } from '../feeds/productListState'
import { viewHistory } from '../feeds/viewHistory'
import { group } from '../groups/group'
import { chatFeed } from '../messaging/chatFeed'
import { inbox } from '../messaging/inbox'
import { myProducts } from '../messaging/myProducts'
import { navigation } from '../navigation/navigation'
import { productInterest } from '../product/productInterest'
import { productView } from '../product/productView'
import { editProfile } from '../profile/editProfile'
import { tolvaneUser } from '../profile/tolvaneUser'
import { productPromotion } from '../promotion/productPromotion'
import { rateAtStoreDialog } from '../prompts/rateAtStoreDialog'
import { search } from '../search/search'
import { searchAlert } from '../search/searchAlert'
import { sellItem } from '../sell/sellItem'
import { commonUser } from '../social/commonUser'
import { friends } from '../social/friends'
import { mutualAids } from '../social/mutualAids'
import { abTest } from '../store/abTest'
import { activeTime } from '../store/activeTime'
import { app } from '../store/app'
import { backButton } from '../store/backButton'
import { cachedDeepLink } from '../store/cachedDeepLink'
import type { Slice } from '../store/createSlice'
import { device } from '../store/device'
import { geolocation } from '../store/geolocation'
import { options } from '../store/options'
import { permission } from '../store/permission'
import { trackEvent } from '../store/trackEvent'

const slices = {
  abTest,
  activeTime,
  anonymousUser,
  app,
  authPendingAction,
  backButton,
  cachedDeepLink,
  chatFeed,
  commonUser,
  device,
  editProfile,
  entities,
  feed,
  friends,
  geolocation,
  group,
  inbox,
  messageSync,
  mutualAids,
  myProducts,
  navigation,
  options,
  permission,
  privUser,
  productInterest,
  productList,
  productPromotion,
  productView,
  rateAtStoreDialog,
  search,
  searchAlert,
  sellItem,
  trackEvent,
  tolvaneUser,
  viewHistory,
}

export type RootState = {
  [Key in keyof typeof slices]: (typeof slices)[Key] extends Slice<infer State> ? State : never
}

export const rootReducer = combineReducers(slices)
