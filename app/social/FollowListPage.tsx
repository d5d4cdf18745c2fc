import { Component } from 'react'
import type { TypedId } from '../../contract/values'
import picture from '../img/generated/img_no_people.png'
import type { ScreenProps } from '../navigation/screenProps'
import { InviteFriendsWidget } from '../people/contacts/InviteFriendsWidget'
import { NearbyUserList } from '../people/following/NearbyUserList'
import type { FollowOrigin } from '../people/following/NearbyUserRow'
import { canIFollow } from '../people/friends'
import { shopNameOf } from '../people/names'
import { ProfileBottomBar } from '../people/ProfileBottomBar'
import { fetchTolvaneFollowers, fetchTolvaneFollowings } from '../people/peopleLists'
import { ListEnd } from '../people/rows/ListEnd'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getEntity } from '../store/entities/entitySelectors'
import { OverBar } from '../ui/pages/OverBar'
import { Page } from '../ui/pages/Page'
import { EmptyState } from '../ui/states/EmptyState'

const SIDES = {
  follower: {
    lists: 'tolvaneUserIdsToFollowersFetchState',
    mfKeyTitle: 'page.profile.tab_bar.followers',
    lack: 'do_not_have_any_follower',
  },
  following: {
    lists: 'tolvaneUserIdsToFollowingsFetchState',
    mfKeyTitle: 'page.profile.tab_bar.following',
    lack: 'do_not_follow_any_user',
  },
} as const

declare module '../navigation/routes' {
  interface RouteParams {
    FollowListPage: FollowOrigin & {
      tolvaneUserTypedId: TypedId<'tolvane_user'>
      isMyProfile: boolean
      followType: keyof typeof SIDES
    }
  }
}

type OwnProps = ScreenProps<'FollowListPage'>

const connector = connectTo(
  (state, { tolvaneUserTypedId, followType }: OwnProps) => ({
    list: state.tolvaneUser[SIDES[followType].lists][tolvaneUserTypedId],
    name: shopNameOf(getEntity(state, 'tolvane_user', tolvaneUserTypedId)),
    canFollow: canIFollow(state, tolvaneUserTypedId),
  }),
  { fetchPageOf: { follower: fetchTolvaneFollowers, following: fetchTolvaneFollowings } },
)

class FollowList extends Component<OwnProps & ConnectedProps<typeof connector>> {
  override componentDidMount() {
    this.fetchPage()
  }

  private fetchPage = () => {
    const { fetchPageOf, followType, tolvaneUserTypedId } = this.props
    void fetchPageOf[followType](tolvaneUserTypedId)
  }

  private renderFooter() {
    const { list, isMyProfile, canFollow, followType, name } = this.props
    return (
      <>
        <ListEnd list={list} isEmpty={!list?.itemHeap.length} onRetry={this.fetchPage}>
          <EmptyState
            picture={picture}
            mfKeyText={
              isMyProfile || canFollow
                ? `page.profile.label.${isMyProfile ? 'i' : 'someone'}_${SIDES[followType].lack}`
                : 'interface.nobody_listed'
            }
            mfArgs={{ NAME: name }}
          />
        </ListEnd>
        {list?.endReached && isMyProfile && <InviteFriendsWidget etAttributeVia="profile" />}
      </>
    )
  }

  override render() {
    const { list, followType, etFollowActionAttributeVia, etFollowAttrVia } = this.props
    return (
      <Page mfKeyTitle={SIDES[followType].mfKeyTitle}>
        <OverBar bar={<ProfileBottomBar tolvaneUserTypedId={this.props.tolvaneUserTypedId} />}>
          <NearbyUserList
            data={list?.itemHeap.toArray() ?? []}
            etFollowActionAttributeVia={etFollowActionAttributeVia}
            etFollowAttrVia={etFollowAttrVia}
            ListFooterComponent={this.renderFooter()}
            onEndReached={this.fetchPage}
          />
        </OverBar>
      </Page>
    )
  }
}

/** A person's followers, or those whom they follow. */
export const FollowListPage = connector(FollowList)
