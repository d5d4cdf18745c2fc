import { Component, createRef } from 'react'
import { typed, typeless } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { addBlockedBy, addBlockUser, blockUser, flagUser, unblockUser } from '../../account/me/blocking'
import { DirectTopicFetcher } from '../../data/cache/chatFetchers'
import { errorMessageOf } from '../../data/road/requestFailure'
import { checkDirectChatPermission } from '../../deal/chats/chatLife'
import { askForFlagReason } from '../../deal/listing/listingDialogs'
import { computeTempChatId } from '../../deal/steps/derivedTopicState'
import noChats from '../../img/generated/img_no_chats.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { explainRefusal } from '../../people/explainRefusal'
import { fullNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { inBackground } from '../../store/inBackground'
import { tagABTestCase } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { type MenuAction, TolvaneActionSheet } from '../../ui/dialogs/TolvaneActionSheet'
import { Page } from '../../ui/pages/Page'
import { EmptyState } from '../../ui/states/EmptyState'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { PersonTitle } from '../PersonTitle'
import { ChatRoom } from '../room/ChatRoom'
import { type DirectChatName, getDirectChat } from './directChat'
import { MutualAidBanner } from './MutualAidBanner'

declare module '../../navigation/routes' {
  interface RouteParams {
    DirectChatPage: DirectChatName & {
      eventAttrSendMessagefrom?: string
      /** Sent once, as soon as it may be. */
      initialMessage?: string
      fromMutualAid?: boolean
    }
  }
}

const connector = connectTo(
  (state, name: ScreenProps<'DirectChatPage'>) => {
    const found = getDirectChat(state, name)
    const { chat, other } = found
    return {
      ...found,
      myTypedId: getMyTypedId(state),
      loggedIn: isLoggedIn(state),
      isThemBlocked: state.privUser.blockedUsers.includes(other?._id ?? ''),
      isBlockedByThem: state.privUser.blockedBy.includes(other?._id ?? ''),
      hasBanner: Boolean(
        state.app.isMutualAidActive && (chat?.left_has_mutual_aid || chat?.right_has_mutual_aid),
      ),
      abCase: state.options.abTestDirectChatBtnActionType,
    }
  },
  {
    actions: {
      addBlockedBy,
      addBlockUser,
      blockUser,
      checkDirectChatPermission,
      explainRefusal,
      flagUser,
      tagABTestCase,
      unblockUser,
      updateEntities,
    },
  },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'DirectChatPage'>

interface State {
  hasLookedUp: boolean
  /** Absent until the back end has answered. */
  permission?: { refusal?: string }
}

/** What the right to write depends on. */
const termsOf = ({ other, myTypedId, isSupport, isThemBlocked, isBlockedByThem }: Props) =>
  [other?.id, myTypedId, isSupport, isThemBlocked, isBlockedByThem].join()

class DirectChat extends Component<Props, State> {
  override state: State = { hasLookedUp: false }
  private readonly room = createRef<ChatRoom>()
  private initialMessage = this.props.initialMessage

  override componentDidMount() {
    if (this.props.them) this.props.actions.updateEntities([this.props.them])
    void this.lookUp()
    void this.checkPermission()
  }

  override componentDidUpdate(before: Props) {
    if (before.myTypedId !== this.props.myTypedId) void this.lookUp()
    if (termsOf(before) !== termsOf(this.props)) void this.checkPermission()
  }

  private lookUp = async () => {
    const { chat, other, directTopicTypedId, myTypedId, loggedIn } = this.props
    if (chat && other) return
    this.setState({ hasLookedUp: false })
    const fetcher = new DirectTopicFetcher()
    const found = directTopicTypedId
      ? fetcher.fetchById(typeless(directTopicTypedId))
      : loggedIn &&
        myTypedId &&
        other &&
        fetcher.fetchByCompositeKey({
          firstTolvaneUserTypedId: myTypedId,
          secondTolvaneUserTypedId: other.id,
        })
    await Promise.resolve(found).catch(ignore)
    this.setState({ hasLookedUp: true })
  }

  /** Without an answer the person may write: the back end decides again about each message. */
  private async checkPermission() {
    const { other, isSupport, loggedIn, actions } = this.props
    if (!other || !(loggedIn || isSupport)) return
    const terms = termsOf(this.props)
    const refusal = isSupport
      ? undefined
      : await actions
          .checkDirectChatPermission({ recipientTypelessId: other._id })
          .then(() => undefined, errorMessageOf)
    if (terms !== termsOf(this.props)) return
    this.setState({ permission: { refusal } }, refusal ? undefined : this.sendInitialMessage)
  }

  private sendInitialMessage = () => {
    const text = this.initialMessage
    if (!text) return
    this.initialMessage = undefined
    this.props.setRouteParam({ initialMessage: undefined })
    void this.room.current?.sendText(text, this.messageType)
  }

  private get messageType() {
    return TRACKING_EVENTS[
      this.props.fromMutualAid ? 'MUTUAL_AID_DIRECT_CHAT_MESSAGE' : 'DIRECT_CHAT_MESSAGE'
    ]
  }

  private onSent = () => {
    const { chat, actions, abCase } = this.props
    const isNewChat = chat?.first_message_id?.id === chat?.last_message_id?.id
    if (isNewChat) actions.tagABTestCase(TRACKING_EVENTS.AB_TEST_DM_SENT_MESSAGE, { case: abCase })
    void this.lookUp()
  }

  private onLockedPress = () => {
    const refusal = this.state.permission?.refusal
    if (refusal) this.props.actions.explainRefusal(refusal, this.props.other)
  }

  private onMeBlockedThem = () => {
    const { other, isThemBlocked, actions } = this.props
    if (other && !isThemBlocked) inBackground(() => actions.addBlockUser(other._id))
    actions.explainRefusal('sender_blocked_recipient', other)
  }

  private onThemBlockedMe = () => {
    const { other, isBlockedByThem, actions } = this.props
    if (other && !isBlockedByThem) inBackground(() => actions.addBlockedBy(other._id))
    actions.explainRefusal('sender_is_blocked_by_recipient', other)
  }

  private onTurnedAway = (refusal: string) => this.setState({ permission: { refusal } }, this.onLockedPress)

  private menuFor(otherId: string): MenuAction[] {
    const { isSupport, isThemBlocked, loggedIn, actions, navigationAction } = this.props
    const safety: MenuAction = {
      mfKey: 'page.settings.label.trust_safety',
      callback: () => navigationAction.push(PAGE_NAMES.TRUST_SAFETY_PAGE),
    }
    if (isSupport || !loggedIn) return [safety]
    const flag = 'page.product_details.label.flag_inappropriate_user'
    return [
      safety,
      isThemBlocked
        ? {
            mfKey: 'page.product_details.label.unblock_this_user',
            callback: () => actions.unblockUser(otherId),
          }
        : { mfKey: 'page.product_details.label.block_this_user', callback: () => actions.blockUser(otherId) },
      {
        mfKey: flag,
        callback: () =>
          askForFlagReason(flag, typed('tolvane_user', otherId), (reason) =>
            actions.flagUser(otherId, reason),
          ),
      },
    ]
  }

  override render() {
    const {
      chat,
      other,
      myTypedId,
      loggedIn,
      isSupport,
      hasBanner,
      isScreenActive,
      eventAttrSendMessagefrom,
    } = this.props
    const { permission, hasLookedUp } = this.state
    if (!other)
      return (
        <Page>
          {hasLookedUp ? <FailedState onRetry={this.lookUp} /> : <LoadingIndicator style={{ flex: 1 }} />}
        </Page>
      )
    // Somebody who is signed out may write, and is asked to log in when they send.
    const isLocked = loggedIn && !isSupport && (!permission || permission.refusal !== undefined)
    return (
      <Page
        preformattedTitle={fullNameOf(other)}
        center={<PersonTitle tolvaneUserTypedId={other.id} via="directchat_navbar" />}
        right={<TolvaneActionSheet actions={this.menuFor(other._id)} />}
      >
        {hasBanner && <MutualAidBanner />}
        <ChatRoom
          ref={this.room}
          chatType="directchat"
          chatTypedId={chat?.id}
          tempChatTypedId={computeTempChatId(null, myTypedId, other.id)}
          extraLambdaArgs={{ recipient_id: other._id }}
          isScreenActive={isScreenActive}
          from={eventAttrSendMessagefrom}
          typedMessageType={this.messageType}
          empty={
            isSupport && <EmptyState picture={noChats} mfKeyText="page.direct_chat.tolvane_bot.placeholder" />
          }
          mfKeyPlaceholder={hasBanner ? 'page.direct_chat.mutual_aids.input.placeholder' : undefined}
          isOpenToAnybody={isSupport}
          onLockedPress={isLocked ? this.onLockedPress : undefined}
          onSent={this.onSent}
          onMeBlockedThem={this.onMeBlockedThem}
          onThemBlockedMe={this.onThemBlockedMe}
          onTurnedAway={this.onTurnedAway}
        />
      </Page>
    )
  }
}

/** A chat of two people outside any listing, also the one with support. */
export const DirectChatPage = connector(DirectChat)
