import { combineReducers } from 'redux'
import { authPendingAction } from '../account/gates/authPendingAction'
import { anonymousUser } from '../account/me/anonymousUser'
import { editProfile } from '../account/me/editProfile'
import { privUser } from '../account/me/privUser'
import { messageSync } from '../data/records/messageSync'
import { chatFeed } from '../deal/inbox/chatFeed'
import { viewHistory } from '../feeds/history/viewHistory'
import { productList } from '../feeds/lists/productListState'
import { mutualAids } from '../feeds/mutualAid/mutualAids'
import { group } from '../groups/state/group'
import { feed } from '../home/feed'
import { inbox } from '../messaging/inbox/inbox'
import { myProducts } from '../messaging/myProducts'
import { navigation } from '../navigation/navigation'
import { commonUser } from '../people/commonUser'
import { friends } from '../people/friends'
import { tolvaneUser } from '../people/tolvaneUser'
import { productInterest } from '../product/interest/productInterest'
import { productView } from '../product/viewCounts/productView'
import { productPromotion } from '../promotion/productPromotion'
import { rateAtStoreDialog } from '../prompts/rateAtStoreDialog'
import { searchAlert } from '../search/alerts/searchAlert'
import { search } from '../search/search'
import { sellItem } from '../sell/item/sellItem'
import { abTest } from '../store/appLevel/abTest'
import { activeTime } from '../store/appLevel/activeTime'
import { app } from '../store/appLevel/app'
import { backButton } from '../store/appLevel/backButton'
import { cachedDeepLink } from '../store/appLevel/cachedDeepLink'
import { device } from '../store/appLevel/device'
import { geolocation } from '../store/appLevel/geolocation'
import { options } from '../store/appLevel/options'
import { permission } from '../store/appLevel/permission'
import type { Slice } from '../store/createSlice'
import { entities } from '../store/entities/entities'
import { trackEvent } from '../store/tracking/trackEvent'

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

type SliceStates = {
  [Key in keyof typeof slices]: (typeof slices)[Key] extends Slice<infer State> ? State : never
}

declare module '../store/currentStore' {
  interface RootState extends SliceStates {}
}

export const rootReducer = combineReducers(slices)
