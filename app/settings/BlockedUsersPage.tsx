import { Component } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { fetchBlockedUsersDetailInfo, unblockUser } from '../account/me/blocking'
import { MFText } from '../i18n/MFText'
import picture from '../img/generated/img_blocked.png'
import type { ScreenProps } from '../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../store/connect'
import { Page } from '../ui/pages/Page'
import { ProfileImage } from '../ui/pictures/ProfileImage'
import { EmptyState } from '../ui/states/EmptyState'
import { FailedState } from '../ui/states/FailedState'
import { SkeletonRows } from '../ui/states/Skeleton'
import { Touchable } from '../ui/Touchable'
import { color, lineBelow, listRow, space, typography } from '../ui/theme'

const connector = connectTo(
  ({ privUser }) => ({ blockedIds: privUser.blockedUsers, users: privUser.blockedUsersDetailInfo }),
  { actions: { fetchBlockedUsersDetailInfo, unblockUser } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'BlockedUsersPage'>

interface State {
  request: 'running' | 'done' | 'failed'
}

class BlockedUsers extends Component<Props, State> {
  override state: State = { request: 'running' }

  override componentDidMount() {
    this.load()
  }

  /** Right after a login the page can be open before the ids have come. */
  override componentDidUpdate(before: Props) {
    if (this.props.blockedIds.some((id) => !before.blockedIds.includes(id))) this.load()
  }

  private load = () => {
    this.setState({ request: 'running' })
    this.props.actions.fetchBlockedUsersDetailInfo().then(
      () => this.setState({ request: 'done' }),
      () => this.setState({ request: 'failed' }),
    )
  }

  private renderRow = (user: RecordOf<'tolvane_user'>) => (
    <Touchable
      key={user._id}
      hasText
      feedback="highlight"
      style={styles.row}
      onPress={() => this.props.actions.unblockUser(user._id)}
    >
      <ProfileImage source={{ uri: user.profilePic?.url }} style={styles.picture} />
      <MFText preformatted={user.shop_name || user.display_full_name} numberOfLines={2} style={styles.name} />
      <MFText mfKey="page.blocked_users.label.unblock_user" style={styles.unblock} />
    </Touchable>
  )

  private renderBody() {
    const { users, blockedIds } = this.props
    const { request } = this.state
    if (users.length > 0) return <ScrollView>{users.map(this.renderRow)}</ScrollView>
    if (blockedIds.length === 0 || request === 'done')
      return <EmptyState picture={picture} mfKeyText="page.blocked_users.label.page_purpose" />
    return request === 'failed' ? (
      <FailedState onRetry={this.load} />
    ) : (
      <SkeletonRows count={blockedIds.length} />
    )
  }

  override render() {
    return <Page mfKeyTitle="page.blocked_users.title">{this.renderBody()}</Page>
  }
}

export const BlockedUsersPage = connector(BlockedUsers)

const styles = StyleSheet.create({
  row: { ...listRow, ...lineBelow, paddingVertical: space.m },
  picture: { width: 48, height: 48, borderRadius: 24 },
  name: { ...typography.body, flex: 1, color: color.heading },
  unblock: { ...typography.small, color: color.brandText, fontWeight: 'bold' },
})
