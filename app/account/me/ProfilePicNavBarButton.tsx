import { changeTab } from '../../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe, isLoggedIn } from '../../store/currentUser'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { navBarMetrics } from '../../ui/pages/navBarMetrics'
import { getProfilePicUrlOrNull } from '../../ui/pictures/imageSources'
import { ProfileImage } from '../../ui/pictures/ProfileImage'
import { space } from '../../ui/theme'
import { AuthNeededTouchableOpacity } from '../gates/gatedControls'

const connector = connectTo(
  (state) => ({ uri: isLoggedIn(state) ? getProfilePicUrlOrNull(getMe(state)) : null }),
  { actions: { changeTab } },
)

type Props = ConnectedProps<typeof connector> & { via: string; height?: number }

/** My picture in a navigation bar, which leads to my shop. For iOS, which has no drawer. */
export const ProfilePicNavBarButton = connector(
  ({ via, uri, actions, height = navBarMetrics.navigationBarHeight }: Props) => (
    <AuthNeededTouchableOpacity
      via={via}
      mfKeyLabel="tab.my_shop"
      style={{ paddingHorizontal: space.s }}
      onPress={() => actions.changeTab(PAGE_NAMES.PROFILE_PAGE)}
    >
      <ProfileImage source={{ uri }} style={{ width: height, height, borderRadius: height / 2 }} />
    </AuthNeededTouchableOpacity>
  ),
)
