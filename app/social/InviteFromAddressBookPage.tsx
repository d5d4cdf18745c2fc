import { Component } from 'react'
import { Platform, StyleSheet, View } from 'react-native'
import iconAdd from '../img/generated/ic_add_contacts.png'
import pictureAddressBook from '../img/generated/img_address_book.png'
import pictureNoResults from '../img/generated/img_state_no_results.png'
import type { ScreenProps } from '../navigation/screenProps'
import { ContactList } from '../people/contacts/ContactList'
import { makeSelectPropSections } from '../people/contacts/inviteSections'
import { friendsAction } from '../people/friendsAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { delayedCall } from '../store/delayedCall'
import { inBackground } from '../store/inBackground'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { IconButton } from '../ui/buttons/IconButton'
import { SearchBar } from '../ui/forms/SearchBar'
import { Page } from '../ui/pages/Page'
import { EmptyState } from '../ui/states/EmptyState'
import { FailedState } from '../ui/states/FailedState'
import { SkeletonRows } from '../ui/states/Skeleton'
import { color, space } from '../ui/theme'

const FILTER_DELAY_MS = 500

const selectSections = makeSelectPropSections(true)

const connector = connectTo(
  (state) => ({
    ...selectSections(state),
    isMatching: state.friends.uploadingContactToServer,
    hasMatched: state.friends.uploadedContactToServer,
  }),
  { friendsAction, trackEventAction: { tagEvent } },
)

class MyContacts extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'InviteFromAddressBookPage'>
> {
  private readonly filter = delayedCall(FILTER_DELAY_MS, this.props.friendsAction.filterInviteList)

  override componentDidMount() {
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_VISITED_MY_CONTACTS_IN_BUILD_TAB)
  }

  override componentWillUnmount() {
    this.filter.cancel()
  }

  private onRetry = () => inBackground(this.props.friendsAction.fetchBuildTabInviteList)

  private onAdd = () => this.props.friendsAction.addContacts()

  private renderWithoutContacts() {
    const { isMatching, hasMatched, filterKeyword } = this.props
    if (isMatching) return <SkeletonRows />
    if (!hasMatched) return <FailedState onRetry={this.onRetry} />
    return filterKeyword ? (
      <EmptyState picture={pictureNoResults} mfKeyText="interface.contacts.no_match" />
    ) : (
      <EmptyState picture={pictureAddressBook} mfKeyText="interface.contacts.nobody_left" />
    )
  }

  override render() {
    const [section] = this.props.sections
    return (
      <Page
        mfKeyTitle="page.invite_friends_from_address_book.title"
        right={
          Platform.OS === 'web' && (
            <IconButton source={iconAdd} mfKeyLabel="interface.contacts.add" onPress={this.onAdd} />
          )
        }
      >
        <ContactList
          section={section}
          etAttrVia="build_tab_my_contacts"
          footer={section ? undefined : this.renderWithoutContacts()}
        >
          <View style={styles.search}>
            <SearchBar
              mfKeyPlaceholder="verb.search"
              defaultValue={this.props.filterKeyword}
              onChangeText={this.filter}
            />
          </View>
        </ContactList>
      </Page>
    )
  }
}

export const InviteFromAddressBookPage = connector(MyContacts)

const styles = StyleSheet.create({
  search: { paddingHorizontal: space.l, paddingVertical: space.s, backgroundColor: color.ground },
})
