import { PureComponent } from 'react'
import { View, type ViewProps } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { openUrl } from '../../../device/outside/openUrl'
import { completeWebsite } from '../../account/me/editProfile'
import type { Navigator } from '../../navigation/navigationAction'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { ProfileHeaderInfo } from './ProfileHeaderInfo'
import { type ProfileTab, ProfileTabBar } from './ProfileTabBar'
import { shopColorsOf } from './shopColors'

interface Props extends Pick<ViewProps, 'onLayout'> {
  user: RecordOf<'tolvane_user'>
  isMyProfile: boolean
  navigationAction: Navigator
  onSelectTab(tab: ProfileTab): void
  onCameraButtonPress(): void
  onSearchAlertButtonPress(): void
  onShareButtonPress(): void
}

/** The top of a profile, down to its tabs. */
export class ProfileHeader extends PureComponent<Props> {
  private openFollowList(followType: 'follower' | 'following') {
    const { user, isMyProfile, navigationAction } = this.props
    navigationAction.push(PAGE_NAMES.FOLLOW_LIST_PAGE, {
      tolvaneUserTypedId: user.id,
      isMyProfile,
      followType,
      etFollowActionAttributeVia: followType === 'follower' ? 'followers list' : 'following list',
      etFollowAttrVia: `profile_${followType}`,
    })
  }

  private onEditPress = () => this.props.navigationAction.push(PAGE_NAMES.EDIT_PROFILE_PAGE)

  private onProfileImagePress = () => {
    const { user, isMyProfile, navigationAction } = this.props
    navigationAction.presentModal(PAGE_NAMES.PROFILE_IMAGE_GALLERY_PAGE, {
      tolvaneUserTypedId: user.id,
      isModal: true,
      shouldShowPageCount: true,
      ...(isMyProfile && { mfKeyBottomRightButton: 'verb.edit', onBottomRightButtonPress: this.onEditPress }),
    })
  }

  private onWebsiteUrlPress = (stored: string) => openUrl(completeWebsite(stored))

  override render() {
    const { navigationAction: _navigationAction, onLayout, onSelectTab, ...info } = this.props
    const colors = shopColorsOf(info.user.theme)
    return (
      <View onLayout={onLayout}>
        <ProfileHeaderInfo
          {...info}
          colors={colors}
          onEditProfileButtonPress={this.onEditPress}
          onFollowerPress={() => this.openFollowList('follower')}
          onFollowingPress={() => this.openFollowList('following')}
          onProfileImagePress={this.onProfileImagePress}
          onWebsiteUrlPress={this.onWebsiteUrlPress}
        />
        <ProfileTabBar user={info.user} colors={colors} onSelectTab={onSelectTab} />
      </View>
    )
  }
}
