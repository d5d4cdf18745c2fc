import { Component } from 'react'
import { FlatList, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { type TypedId, toLatLng } from '../../../contract/values'
import { timeHelper } from '../../i18n/timeHelper'
import { type MessageKey, translate } from '../../i18n/translate'
import type { ScreenProps } from '../../navigation/screenProps'
import { deepLinkOf, shareAction } from '../../sharing/shareAction'
import { alertAction } from '../../store/alerts/alertAction'
import { getLastKnownGeolocation } from '../../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { TolvaneActionSheet } from '../../ui/dialogs/TolvaneActionSheet'
import { UnsavedEntries } from '../../ui/forms/UnsavedEntries'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { Page } from '../../ui/pages/Page'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { BusyCover } from '../BusyCover'
import type { GroupLocation } from '../create/GroupSetLocationPage'
import { openInvitePage } from '../openInvitePage'
import {
  getGroupMembersFetchState,
  getIsAdmin,
  getIsKnownOutsider,
  getMyGroupTolvaneUserByGroupTypedId,
  type Membership,
} from '../state/group'
import type { GroupEdits } from '../state/groupDetails'
import { groupsAction } from '../state/groupsAction'
import { GroupMemberCell } from './GroupMemberCell'
import { infoMenus } from './infoMenus'
import { CoverRow, LinkRows, MembersHeader, OptionRow, TextRow } from './infoRows'

declare module '../../navigation/routes' {
  interface RouteParams {
    /** `onLeftGroup` also runs when an admin has removed me. */
    GroupInfoPage: { groupTypedId: TypedId<'group'>; onLeftGroup?(): void }
  }
}

const SCREENS_AHEAD = 3

const endOfMute = (membership: Membership | null | undefined) =>
  membership?.mute_until && membership.mute_until > new Date() ? membership.mute_until : null

const connector = connectTo(
  (state, { groupTypedId }: ScreenProps<'GroupInfoPage'>) => ({
    group: getEntity(state, 'group', groupTypedId),
    mutedUntil: endOfMute(getMyGroupTolvaneUserByGroupTypedId(state, groupTypedId)),
    isAdmin: getIsAdmin(state, groupTypedId),
    isOutsider: getIsKnownOutsider(state, groupTypedId),
    members: getGroupMembersFetchState(state, groupTypedId),
    lastKnownGeolocation: getLastKnownGeolocation(state),
  }),
  { groupsAction, infoMenus, shareAction, alertAction, actions: { openInvitePage } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'GroupInfoPage'>

interface State {
  /** Changes that are saved together when the page closes. */
  edits?: GroupEdits
  isUpdating: boolean
}

class GroupInfo extends Component<Props, State> {
  override state: State = { isUpdating: false }
  /** I am no longer in the group, so the page closes as soon as it is in front. */
  private mustClose = false

  override componentDidMount() {
    this.loadAnew()
  }

  override componentDidUpdate(before: Props) {
    const { group, isOutsider, isScreenActive, members, onLeftGroup } = this.props
    this.mustClose ||= isOutsider && !before.isOutsider
    if (this.mustClose && isScreenActive) {
      this.mustClose = false
      onLeftGroup?.()
    }
    const hasGrown = group && before.group && group.member_count > before.group.member_count
    if (hasGrown && members?.endReached) this.loadMembers(true)
  }

  private loadAnew = () => {
    inBackground(() => this.props.groupsAction.queryMyGroupTolvaneUserRecord(this.props.groupTypedId))
    this.loadMembers(true)
  }

  private loadMembers(refresh?: boolean) {
    inBackground(() =>
      this.props.groupsAction.queryGroupMembers({ groupTypedId: this.props.groupTypedId, refresh }),
    )
  }

  private edit = (changes: GroupEdits) => this.setState(({ edits }) => ({ edits: { ...edits, ...changes } }))

  private onClose = async () => {
    const { groupTypedId, groupsAction, navigationAction } = this.props
    const { edits, isUpdating } = this.state
    if (isUpdating) return
    if (edits?.name?.trim() === '') return this.offerToDiscard('interface.group.nameless')
    this.setState({ isUpdating: Boolean(edits) })
    try {
      if (edits)
        await groupsAction.updateGroupInfo({
          groupTypedId,
          ...edits,
          isDefaultImage: edits.image ? false : undefined,
        })
      navigationAction.dismissModal()
    } catch {
      this.offerToDiscard('page.group_info.update.error')
    }
    this.setState({ isUpdating: false })
  }

  /** Offers to leave without saving. Otherwise nobody could leave this page while offline. */
  private offerToDiscard(mfKeyContent: MessageKey) {
    const { alertAction, navigationAction } = this.props
    alertAction.two({
      mfKeyContent,
      negative: { mfKey: 'interface.group.discard_edits', callback: () => navigationAction.dismissModal() },
      positive: { mfKey: 'adverb.ok' },
    })
  }

  private onPressCamera = () =>
    this.props.navigationAction.push(PAGE_NAMES.TAKE_PIC_PAGE, {
      nextPressedCallback: (image) => this.edit({ image }),
      mfKeyHintText: 'page.group_info.take_group_photo.hint',
      etVia: 'update_group_image',
    })

  private onPressLocation = () => {
    const { group, lastKnownGeolocation, navigationAction } = this.props
    navigationAction.push(PAGE_NAMES.GROUP_SET_LOCATION_PAGE, {
      initialLocation: group?.geo ? toLatLng(group.geo) : lastKnownGeolocation,
      // A place without a name must not keep that of the former one.
      onPressSetGroupLocation: ({ location, locationName }: GroupLocation) =>
        this.edit({ geolocation: location, locationName: locationName ?? '' }),
    })
  }

  private gotoGroupInvitePage = () => this.props.actions.openInvitePage(this.props.groupTypedId)

  private onPressMember = (person: RecordOf<'tolvane_user'>, membership: Membership) => {
    if (this.props.isAdmin) this.props.infoMenus.showMemberSheet(person, membership)
    else this.props.navigationAction.push(PAGE_NAMES.PROFILE_PAGE, { userTypedId: person.id })
  }

  private renderDetails() {
    const { group, groupTypedId, isAdmin, mutedUntil, shareAction, infoMenus } = this.props
    const { edits = {} } = this.state
    const forAdmins = <Handler,>(handler: Handler) => (isAdmin ? handler : undefined)
    return (
      <View>
        <CoverRow url={edits.image?.url ?? group?.image?.url} onPress={forAdmins(this.onPressCamera)} />
        <TextRow
          isOneLine
          mfKey="page.group_info.name_of_group"
          text={edits.name ?? group?.name ?? ''}
          onChangeText={forAdmins((name: string) => this.edit({ name }))}
        />
        <TextRow
          mfKey="page.group_info.group_description"
          text={edits.description ?? group?.description ?? ''}
          onChangeText={forAdmins((description: string) => this.edit({ description }))}
        />
        <LinkRows
          link={deepLinkOf(group?.branch_path)}
          onPressLink={forAdmins(this.gotoGroupInvitePage)}
          onPressCopy={() => shareAction.shareGroup('copy_link', groupTypedId)}
          onPressShare={this.gotoGroupInvitePage}
        />
        <OptionRow
          mfKey="page.group_info.privacy"
          value={translate(`page.group_info.${group?.is_public ? 'public' : 'private'}_group`)}
        />
        <OptionRow
          mfKey="page.group_info.group_location"
          value={edits.locationName ?? group?.location}
          onPress={forAdmins(this.onPressLocation)}
        />
        <OptionRow
          mfKey="page.group_info.mute"
          value={
            mutedUntil
              ? translate('page.group_info.mute_until_some_date', {
                  DATE: timeHelper.getFormattedGroupMuteTime(mutedUntil),
                })
              : translate('adverb.no')
          }
          onPress={() => infoMenus.showMuteSheet(groupTypedId, mutedUntil !== null)}
        />
        <MembersHeader count={group?.member_count ?? 1} onPressAdd={this.gotoGroupInvitePage} />
      </View>
    )
  }

  private renderMember = ({ item }: { item: TypedId<'group_tolvane_user'> }) => (
    <GroupMemberCell membershipTypedId={item} meIsAdmin={this.props.isAdmin} onPress={this.onPressMember} />
  )

  private renderListEnd() {
    const { members } = this.props
    if (members?.didFail) return <FailedState onRetry={this.loadAnew} />
    return members?.endReached ? null : <SkeletonRows count={2} />
  }

  override render() {
    const { groupTypedId, members, isAdmin, infoMenus } = this.props
    const leave = {
      mfKey: 'page.group_info.leave_group',
      callback: () => infoMenus.askToLeave(groupTypedId),
    } as const
    return (
      <BusyCover isBusy={this.state.isUpdating}>
        <Page
          mfKeyTitle="page.group_info.title"
          right={<TolvaneActionSheet actions={[leave]} />}
          onLeave={this.onClose}
        >
          <FlatList
            data={members?.groupTolvaneUserIdHeap.toArray()}
            extraData={isAdmin}
            keyExtractor={(id) => id}
            renderItem={this.renderMember}
            keyboardShouldPersistTaps="handled"
            ListHeaderComponent={this.renderDetails()}
            ListFooterComponent={this.renderListEnd()}
            onEndReachedThreshold={SCREENS_AHEAD}
            onEndReached={() => members?.didFetchOnce && !members.didFail && this.loadMembers()}
          />
          {this.state.edits && <UnsavedEntries />}
          {this.state.edits && <BackButtonBlock onPress={this.onClose} />}
        </Page>
      </BusyCover>
    )
  }
}

export const GroupInfoPage = connector(GroupInfo)
