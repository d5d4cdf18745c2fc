import { Component } from 'react'
import type { TypedId } from '../../../contract/values'
import { removeMember } from '../../deal/chats/chatLife'
import { refreshTopicMembers } from '../../deal/chats/topicMembers'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Page } from '../../ui/pages/Page'
import { TabStrip } from '../../ui/pages/TabStrip'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { whileBusy } from '../../ui/whileBusy'
import { InviteTab } from './InviteTab'
import { MemberList } from './MemberList'

const TABS = ['invite', 'members'] as const
type Tab = (typeof TABS)[number]

const LANDINGS = {
  invite: TRACKING_EVENTS.EVENT_LANDED_ON_ADD_PEOPLE_TO_CHAT_PAGE,
  members: TRACKING_EVENTS.EVENT_LANDED_ON_PEOPLE_IN_CHAT_PAGE,
}

declare module '../../navigation/routes' {
  interface RouteParams {
    ItemChatMembersPage: {
      productTypedId: TypedId<'product'>
      topicTypedId: TypedId<'topic'>
      hideTabBar?: boolean
      initialTab?: Tab
    }
  }
}

const connector = connectTo(null, { alertAction, actions: { refreshTopicMembers, removeMember, tagEvent } })

class Members extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'ItemChatMembersPage'>,
  { tab: Tab; isBusy: boolean }
> {
  override state = { tab: this.props.initialTab ?? 'invite', isBusy: false }

  override componentDidMount() {
    const { topicTypedId, actions } = this.props
    actions.tagEvent(LANDINGS[this.state.tab])
    inBackground(() => actions.refreshTopicMembers(topicTypedId))
  }

  private onSelectTab = (tab: Tab) => {
    if (tab !== this.state.tab) this.props.actions.tagEvent(LANDINGS[tab])
    this.setState({ tab })
  }

  private onRemovePress = (memberTypedId: TypedId<'tolvane_user'>) => {
    const { topicTypedId, alertAction, actions } = this.props
    alertAction.two({
      mfKeyTitle: 'page.item_chat_members.alert.remove_user.title',
      mfKeyContent: 'page.item_chat_members.alert.remove_user.content',
      positive: {
        mfKey: 'adverb.yes',
        callback: () =>
          whileBusy(this, 'isBusy', () => actions.removeMember({ topicTypedId, memberTypedId })),
      },
      negative: { mfKey: 'adverb.no' },
    })
  }

  override render() {
    const { productTypedId, topicTypedId, hideTabBar } = this.props
    const { tab, isBusy } = this.state
    return (
      <Page mfKeyTitle={`page.item_chat_members.title${hideTabBar && tab === 'members' ? '.members' : ''}`}>
        {!hideTabBar && (
          <TabStrip
            tabs={TABS}
            selected={tab}
            labelOf={(name) => `page.item_chat_members.tab.${name}`}
            onSelect={this.onSelectTab}
          />
        )}
        {tab === 'invite' ? (
          <InviteTab productTypedId={productTypedId} topicTypedId={topicTypedId} />
        ) : (
          <MemberList topicTypedId={topicTypedId} onRemovePress={this.onRemovePress} />
        )}
        {isBusy && <LoadingOverlay />}
      </Page>
    )
  }
}

/** Invites people into an item chat, and lists who is in it. */
export const ItemChatMembersPage = connector(Members)
