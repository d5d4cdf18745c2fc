import { StyleSheet } from 'react-native'
import { ShareChannelPanel } from '../../sharing/ShareChannelPanel'
import { shareAction } from '../../sharing/shareAction'
import { store } from '../../store/currentStore'
import { space } from '../../ui/theme'
import { EXCLUDE_SHARE_CHANNELS } from '../contacts/InviteShareView'
import { ListSectionHeader } from '../rows/ListSectionHeader'
import { BuildTabHeader } from './BuildTabHeader'
import { InviteFromAddressBookRow, SeeNearbyUsersRow } from './menuRows'

/** What stands above the contacts or the people nearby: my followers, and the ways to get more. */
export const WaysToBuild = ({ shareVia }: { shareVia: string }) => (
  <>
    <BuildTabHeader />
    <InviteFromAddressBookRow />
    <SeeNearbyUsersRow />
    <ListSectionHeader mfKey="page.item_feed.build.label.invite_friends_to_join_tolvane" />
    <ShareChannelPanel
      hideTopSeparator
      mode="circle"
      excludeShareChannels={EXCLUDE_SHARE_CHANNELS}
      style={styles.panel}
      onShare={(channel) => store.dispatch(shareAction.shareTolvaneWithLink(channel, shareVia))}
    />
  </>
)

const styles = StyleSheet.create({ panel: { paddingTop: space.xl } })
