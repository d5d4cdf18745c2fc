import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { type TypedId, typeless } from '../../../contract/values'
import type { Contact } from '../../../device/contacts/contacts'
import { deviceInfo } from '../../../device/phone/platform'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import pictureAddressBook from '../../img/generated/img_address_book.png'
import pictureNoResults from '../../img/generated/img_state_no_results.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { addressBookReader } from '../../people/contacts/addressBookReader'
import { WHY_CONTACTS } from '../../people/contacts/ContactPermissionDialog'
import { homeCountryOf, mayMatchContacts } from '../../people/contacts/contactsAction'
import { alertAction } from '../../store/alerts/alertAction'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { delayedCall } from '../../store/delayedCall'
import { crashReporter } from '../../store/tracking/crashReporter'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Button } from '../../ui/buttons/Button'
import { SearchBar } from '../../ui/forms/SearchBar'
import { SelectionIcon } from '../../ui/forms/SelectionIcon'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { type IndexedSection, SectionIndexList } from '../../ui/scrolling/SectionIndexList'
import { EmptyState } from '../../ui/states/EmptyState'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { Touchable } from '../../ui/Touchable'
import { color, growingWithType, listRow, space, typography } from '../../ui/theme'
import { whileBusy } from '../../ui/whileBusy'
import { toggled } from '../selection'
import { showGroupLanding } from '../showGroupLanding'
import { groupsAction } from '../state/groupsAction'
import { type ContactRow, rowsOf, sectionsOf } from './contactRows'

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupAddPeoplePage: { groupTypedId: TypedId<'group'> }
  }
}

const TYPING_PAUSE_MS = 500
const ROW_HEIGHT = 48

const connector = connectTo(
  (state) => ({
    mayRead: mayMatchContacts(state),
    homeCountry: homeCountryOf(state),
    username: state.privUser.username,
  }),
  { groupsAction, permissionAction, alertAction, actions: { tagEvent, showGroupLanding } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'GroupAddPeoplePage'>

interface State {
  sections?: IndexedSection<ContactRow>[]
  /** Numbers as they are dialled. A search that hides one leaves it chosen. */
  selection: readonly string[]
  loading: boolean
}

class GroupAddPeople extends Component<Props, State> {
  override state: State = { selection: [], loading: false }
  private rows: ContactRow[] = []

  private readonly search = delayedCall(TYPING_PAUSE_MS, (text: string) =>
    this.setState({ sections: sectionsOf(this.rows, text) }),
  )

  override componentDidMount() {
    void runAfterInteractions(() => this.loadContacts())
  }

  override componentDidUpdate(before: Props) {
    if (this.props.mayRead && !before.mayRead) this.loadContacts()
  }

  override componentWillUnmount() {
    this.search.cancel()
  }

  private close = () => this.props.navigationAction.dismissModal()

  private giveUp(mfKeyContent: MessageKey) {
    this.setState({ loading: false })
    if (this.props.isInFront()) this.props.alertAction.ok({ mfKeyContent, callback: this.close })
  }

  private loadContacts = () => {
    const { mayRead, homeCountry, permissionAction } = this.props
    if (!mayRead)
      return permissionAction.requestContactPermission({ ...WHY_CONTACTS, negativeCallback: this.close })
    this.setState({ loading: true })
    addressBookReader.getAll({ tolvaneUserCountryIso: homeCountry, callback: this.onContacts })
  }

  private onContacts = async (all: Contact[]) => {
    const { groupTypedId, groupsAction, username } = this.props
    if (all.length === 0) return this.giveUp('page.create_group.label.no_contact_found')
    const contacts = all
      .map(rowsOf)
      .map((rows) => ({ rows, phoneNumbers: rows.map((row) => ({ number: row.dialled })) }))
    const kept = await groupsAction
      .filterContactsFromServer({ groupTypelessId: typeless(groupTypedId), contacts })
      .catch(() => contacts.filter(({ rows }) => !rows.some((row) => row.dialled === `+${username}`)))
    const invitable = new Set<object>(kept)
    this.rows = contacts.filter((contact) => invitable.has(contact)).flatMap(({ rows }) => rows)
    if (this.rows.length === 0) return this.giveUp('page.create_group.label.no_contact_available')
    this.setState({ sections: sectionsOf(this.rows, ''), loading: false })
  }

  private onChangeText = (text: string) => {
    this.search(text)
    if (!text) this.search.flush()
  }

  private onNextPress = () => {
    const { groupTypedId, groupsAction, alertAction, actions } = this.props
    const { selection: phoneNumbers } = this.state
    if (phoneNumbers.length === 0)
      return alertAction.ok({ mfKeyContent: 'page.group_add_people.label.warn_no_contacts' })
    const invitation = { groupTypelessId: typeless(groupTypedId), phoneNumbers }
    return whileBusy(this, 'loading', async () => {
      await groupsAction.inviteUsersToGroupAndSendSMS(invitation).catch((failure) => {
        const lineTag = 'GroupAddPeoplePage#onNextPress#inviteUsersToGroupAndSendSMS'
        crashReporter.captureExceptionWithLineTag(failure, lineTag)
        throw failure
      })
      actions.tagEvent(TRACKING_EVENTS.EVENT_USER_ADDED_MEMBER_TO_GROUP)
      if (!this.props.isInFront()) return
      this.close()
      void runAfterInteractions(actions.showGroupLanding)
    })
  }

  private renderRow = ({ displayName, phoneType, phoneNumber, dialled }: ContactRow) => {
    const isSelected = this.state.selection.includes(dialled)
    const onCellSelect = () => this.setState(({ selection }) => ({ selection: toggled(selection, dialled) }))
    return (
      <Touchable
        hasText
        role="checkbox"
        aria-checked={isSelected}
        feedback="highlight"
        style={styles.row}
        onPress={onCellSelect}
      >
        <SelectionIcon selected={isSelected} />
        <View style={styles.texts}>
          <MFText preformatted={displayName} numberOfLines={1} style={styles.name} />
          <MFText
            preformatted={`${translate(`phone_type.${phoneType}`)} ${phoneNumber}`}
            style={typography.caption}
          />
        </View>
      </Touchable>
    )
  }

  private renderContacts(sections: IndexedSection<ContactRow>[]) {
    if (sections.length === 0)
      return <EmptyState picture={pictureNoResults} mfKeyText="interface.group.no_such_contact" />
    return (
      <SectionIndexList
        sections={sections}
        extraData={this.state.selection}
        rowHeight={growingWithType(ROW_HEIGHT)}
        showIndex={!deviceInfo.isAndroid}
        keyExtractor={({ recordID, phoneType, phoneNumber }) => `${recordID} ${phoneType} ${phoneNumber}`}
        renderItem={this.renderRow}
      />
    )
  }

  override render() {
    const { mayRead } = this.props
    const { sections, loading } = this.state
    const mfKeySearch = 'page.group_add_people.label.search_for_contacts'
    return (
      <Page
        mfKeyTitle="page.group_add_people.title"
        right={<NavBarTextButton mfKey="verb.add" onPress={this.onNextPress} />}
      >
        {sections && (
          <SearchBar
            mfKeyPlaceholder={mfKeySearch}
            mfKeyTextInputPlaceholder={mfKeySearch}
            style={styles.search}
            onChangeText={this.onChangeText}
          />
        )}
        {sections && this.renderContacts(sections)}
        {!sections && !mayRead && (
          <EmptyState picture={pictureAddressBook} mfKeyText="page.group_invite.no_contact_permission">
            <Button mfKey="page.invite.invite_button" onPress={this.loadContacts} />
          </EmptyState>
        )}
        {loading && <LoadingOverlay />}
      </Page>
    )
  }
}

export const GroupAddPeoplePage = connector(GroupAddPeople)

const styles = StyleSheet.create({
  search: { margin: space.m },
  row: { ...listRow, flex: 1 },
  texts: { flex: 1 },
  name: { ...typography.body, color: color.heading },
})
