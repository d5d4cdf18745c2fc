import { PureComponent, type ReactElement, type Ref } from 'react'
import { FlatList, type LayoutChangeEvent, type ListRenderItem, StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import type { ChatFeedFilter } from '../../../contract/wire/channels'
import {
  type ChatFeedItem,
  getChatFeedItemArray,
  getIsProvisional,
  getOngoingRequest,
} from '../../deal/inbox/chatFeed'
import { fetchChatFeeds, statusOf } from '../../deal/inbox/chatFeedSync'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypelessId } from '../../store/currentUser'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { InboxRow, rowHeight } from './InboxRow'
import { openRow } from './rowAction'

interface OwnProps {
  filterType: ChatFeedFilter
  isArchived?: boolean
  isScreenActive: boolean
  header?: ReactElement
  footer?: ReactElement
  empty: ReactElement
  scrollerRef?: Ref<FlatList<ChatFeedItem>>
}

const connector = connectTo(
  (state, { filterType, isArchived }: OwnProps) => {
    const status = statusOf(isArchived)
    return {
      items: getChatFeedItemArray(state, filterType, status, 'local'),
      isProvisional: getIsProvisional(state, filterType, status),
      isAsking: getOngoingRequest(state, filterType, status, 'remote') !== null,
      isOnline: state.app.connectivityType !== 'none',
      myId: getMyTypelessId(state),
    }
  },
  { actions: { fetchChatFeeds, openRow } },
)

type Props = OwnProps & ConnectedProps<typeof connector>

interface State {
  /** The row whose buttons show. */
  openId: string | null
  /** How many of this list's own loads are running. */
  loads: number
}

class List extends PureComponent<Props, State> {
  override state: State = { openId: null, loads: 1 }
  private headerHeight = 0
  private isOpeningChat = false

  override componentDidMount() {
    this.setState({ loads: 0 })
    this.loadMore()
    if (this.props.isScreenActive) this.refresh()
  }

  override componentDidUpdate(before: Props) {
    const { filterType, myId, isScreenActive, isOnline } = this.props
    if (filterType !== before.filterType || myId !== before.myId) this.loadMore()
    if (isScreenActive && isOnline && !(before.isScreenActive && before.isOnline)) this.refresh()
    if (isScreenActive !== before.isScreenActive || filterType !== before.filterType) this.closeRow()
  }

  /** What the device knows stays on show when this fails; an empty list says so itself. */
  private async load(fromRemote: boolean) {
    const { filterType, isArchived, actions } = this.props
    this.setState(({ loads }) => ({ loads: loads + 1 }))
    await actions.fetchChatFeeds({ filterType, isArchived, fromRemote }).catch(() => {})
    this.setState(({ loads }) => ({ loads: loads - 1 }))
  }

  private loadMore = () => void this.load(false)
  private refresh = () => void this.load(true)

  private onOpenChange = (openId: string | null) => this.setState({ openId })
  private closeRow = () => this.onOpenChange(null)

  private onRowPress = async (row: RecordOf<'chat_feed'>) => {
    if (this.isOpeningChat) return
    this.isOpeningChat = true
    await this.props.actions.openRow(row).finally(() => {
      this.isOpeningChat = false
    })
  }

  private onHeaderLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    this.headerHeight = nativeEvent.layout.height
  }

  private layoutOf = (_: unknown, index: number) => ({
    index,
    length: rowHeight(),
    offset: this.headerHeight + index * rowHeight(),
  })

  private renderRow: ListRenderItem<ChatFeedItem> = ({ item: { id } }) => (
    <InboxRow
      chatFeedTypedId={id}
      isOpen={id === this.state.openId}
      onOpenChange={this.onOpenChange}
      onPress={this.onRowPress}
    />
  )

  private renderWithoutRows() {
    const { isProvisional, isAsking, empty } = this.props
    if (!isProvisional) return empty
    return isAsking || this.state.loads > 0 ? (
      <SkeletonRows count={4} />
    ) : (
      <FailedState onRetry={this.refresh} />
    )
  }

  override render() {
    const { items, header, footer, scrollerRef } = this.props
    return (
      <FlatList
        ref={scrollerRef}
        testID="inbox-list"
        data={items}
        extraData={this.state.openId}
        renderItem={this.renderRow}
        getItemLayout={this.layoutOf}
        initialNumToRender={8}
        windowSize={3}
        ListHeaderComponent={<View onLayout={this.onHeaderLayout}>{header}</View>}
        ListEmptyComponent={this.renderWithoutRows()}
        ListFooterComponent={footer}
        contentContainerStyle={styles.content}
        onScrollBeginDrag={this.closeRow}
        onEndReached={items.length > 0 ? this.loadMore : undefined}
        onEndReachedThreshold={2}
      />
    )
  }
}

/** My chats of one tab, or the archived ones. It keeps itself filled. */
export const InboxList = connector(List)

const styles = StyleSheet.create({ content: { flexGrow: 1 } })
