import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { FeedBottomImage, FeedFooter, renderFreeFooter, renderFriendsFooter } from '../feeds/feedFooters'
import type { ListType } from '../feeds/lists/feedSettings'
import type { SectionFacts } from '../feeds/ProductList'
import { MFText } from '../i18n/MFText'
import pictureNerd from '../img/generated/emoji_nerd.png'
import pictureFriends from '../img/generated/friend-tab-emojis.png'
import type { ScreenProps } from '../navigation/screenProps'
import { mayMatchContacts } from '../people/contacts/contactsAction'
import { InviteFriendsWidget } from '../people/contacts/InviteFriendsWidget'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { getMe } from '../store/currentUser'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Button } from '../ui/buttons/Button'
import { Page } from '../ui/pages/Page'
import { Icon } from '../ui/pictures/Icon'
import { EmptyState } from '../ui/states/EmptyState'
import { LoadingIndicator } from '../ui/states/LoadingIndicator'
import { space, typography } from '../ui/theme'
import { tagVisitedFeedEvent } from './feedAction'
import { GenericFeedPage } from './GenericFeedPage'

function useVisitReport(feedType: ListType) {
  useEffect(() => {
    store.dispatch(tagVisitedFeedEvent(feedType))
  }, [feedType])
}

export function FreeProductPage() {
  useVisitReport('free')
  return (
    <GenericFeedPage
      feedType="free"
      mfKeyTitle="page.free_product.title"
      shouldSaveScrollOffsetY={false}
      renderSectionFooter={renderFreeFooter}
    />
  )
}

export function RecentlyViewedProductPage({ navigationAction }: ScreenProps<'RecentlyViewedProductPage'>) {
  useVisitReport('recently-viewed')
  const [height, setHeight] = useState(0)
  function renderHeader({ empty }: SectionFacts) {
    if (!empty || height === 0) return null
    return (
      <EmptyState
        picture={pictureNerd}
        mfKeyText="page.item_feed.label.no_recently_viewed_items"
        style={{ height }}
      >
        <Button mfKey="page.item_feed.label.start_browsing" onPress={() => navigationAction.pop()} />
      </EmptyState>
    )
  }
  return (
    <GenericFeedPage
      feedType="recently-viewed"
      shareEventVia="recently_reviewed"
      hideControlIfEmpty
      mfKeyTitle="page.recently_viewed_product.title"
      shouldSaveScrollOffsetY={false}
      extraData={height}
      renderSectionHeader={renderHeader}
      renderSectionFooter={({ endReached }) => endReached && <FeedFooter etAttributeVia="recently-viewed" />}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
    />
  )
}

const connector = connectTo((state) => ({
  followsSomeone:
    Object.keys(state.friends.myFollowingIdMap).length > 0 || Boolean(getMe(state)?.following_count),
  mayFindFriends: mayMatchContacts(state),
  isFindingFriends: state.friends.uploadingContactToServer,
}))

function FriendsFeed(props: ConnectedProps<typeof connector> & ScreenProps<'FriendProductPage'>) {
  const { followsSomeone, mayFindFriends, isFindingFriends } = props
  const mfKeyTitle = 'page.friend_product_page.title'
  if (followsSomeone || (mayFindFriends && !isFindingFriends)) {
    return (
      <GenericFeedPage
        feedType="friend"
        shareEventVia="frends"
        mfKeyTitle={mfKeyTitle}
        cacheKey={null}
        src={PAGE_NAMES.GROUP_TAB_PAGE}
        renderSectionFooter={renderFriendsFooter}
      />
    )
  }
  return (
    <Page mfKeyTitle={mfKeyTitle}>
      {mayFindFriends ? (
        <LoadingIndicator style={{ flex: 1 }} />
      ) : (
        <ScrollView contentContainerStyle={styles.invitation}>
          <MFText
            role="heading"
            mfKey="page.item_feed.label.tolvane_is_the_easitest_way_to_buy"
            style={styles.title}
          />
          <Icon source={pictureFriends} />
          <InviteFriendsWidget etAttributeVia="feed" />
        </ScrollView>
      )}
      <FeedBottomImage />
    </Page>
  )
}

/** What the people I follow sell; an invitation while there are none. */
export const FriendProductPage = connector(FriendsFeed)

export const PersonalizedFeedPage = () => (
  <GenericFeedPage feedType="personalized" mfKeyTitle="page.personalized_feed.title" />
)

export const TeamListingFeedPage = () => (
  <GenericFeedPage
    feedType="with-team"
    mfKeyTitle="page.team_listing.title"
    mfKeyEmpty="view.productlist.with_team.section1.header.title.empty"
  />
)

const styles = StyleSheet.create({
  invitation: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.l,
    paddingTop: space.l,
  },
  title: { ...typography.title, textAlign: 'center' },
})
