import { Component } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { showLogin } from '../../account/gates/authGate'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import iconAddressBook from '../../img/generated/ic-build-address-book.png'
import iconMarker from '../../img/generated/ic-build-location-marker.png'
import iconArrow from '../../img/generated/icon_chevron_right.png'
import { push } from '../../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { pressed } from '../../store/pressed'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'
import { showContactPermissionDialog } from '../contacts/ContactPermissionDialog'
import { fetchBuildTabInviteList, mayMatchContacts } from '../contacts/contactsAction'

interface MenuRowProps {
  source: ImageSourcePropType
  mfKeyTitle: MessageKey
  mfKeySubtitle: MessageKey
  onPress(): void
}

const BuildTabMenuRow = ({ source, mfKeyTitle, mfKeySubtitle, onPress }: MenuRowProps) => (
  <Touchable hasText feedback="highlight" style={styles.row} onPress={onPress}>
    <View style={styles.icon}>
      <Icon source={source} />
    </View>
    <View style={styles.column}>
      <View style={styles.texts}>
        <MFText mfKey={mfKeyTitle} style={styles.title} />
        <MFText mfKey={mfKeySubtitle} style={typography.caption} />
      </View>
      <Icon source={iconArrow} size={20} tintColor={color.iconMuted} />
    </View>
  </Touchable>
)

export const SeeNearbyUsersRow = () => (
  <BuildTabMenuRow
    source={iconMarker}
    mfKeyTitle="page.item_feed.build.label.see_nearby_users.title"
    mfKeySubtitle="page.item_feed.build.label.see_nearby_users.subtitle"
    onPress={() => store.dispatch(push(PAGE_NAMES.NEARBY_USERS_PAGE))}
  />
)

const connector = connectTo((state) => ({ loggedIn: isLoggedIn(state), mayMatch: mayMatchContacts(state) }), {
  actions: { fetchBuildTabInviteList, showLogin },
})

type Props = ConnectedProps<typeof connector>

class AddressBookRow extends Component<Props> {
  override componentDidUpdate(before: Props) {
    const { mayMatch, actions } = this.props
    if (mayMatch && !before.mayMatch) pressed(actions.fetchBuildTabInviteList().then(this.open))
  }

  private open = () => store.dispatch(push(PAGE_NAMES.INVITE_FROM_ADDRESS_BOOK_PAGE))

  private onPress = () => {
    const { loggedIn, mayMatch, actions } = this.props
    if (mayMatch) this.open()
    else if (loggedIn) showContactPermissionDialog()
    else actions.showLogin({}, 'buildtab:invite-friend-from-contact-book')
  }

  override render() {
    return (
      <BuildTabMenuRow
        source={iconAddressBook}
        mfKeyTitle="page.item_feed.build.label.invite_friends_from_address_book.title"
        mfKeySubtitle="page.item_feed.build.label.invite_friends_from_address_book.subtitle"
        onPress={this.onPress}
      />
    )
  }
}

/** Leads to my contacts, as soon as there are a login and the permission. */
export const InviteFromAddressBookRow = connector(AddressBookRow)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingLeft: space.xs, outlineOffset: -2 },
  icon: { width: 60, alignItems: 'center' },
  column: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingVertical: space.m,
    paddingRight: space.m,
    borderBottomWidth: 1,
    borderColor: color.hairline,
  },
  texts: { flex: 1 },
  title: { ...typography.body, color: color.heading },
})
