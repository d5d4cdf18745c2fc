import { Component, createRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { type TypedId, typeless } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { KeyboardHiddenView } from '../../../device/screen/screen'
import { pubsub } from '../../data/road/pubsub'
import { ChatProductInfoView } from '../../deal/listing/ChatProductInfoView'
import { ItemChatWatchers } from '../../deal/listing/ItemChatWatchers'
import type { InitialActions } from '../../deal/listing/itemChatRoute'
import {
  type ProductAndChatProps,
  passesBlocks,
  withProductAndChatLogic,
} from '../../deal/listing/withProductAndChatLogic'
import { productAndChatAction } from '../../deal/productAndChatAction'
import { translate } from '../../i18n/translate'
import type { ScreenProps } from '../../navigation/screenProps'
import { fullNameOf } from '../../people/names'
import { TolvaneUserNavBarTitleView } from '../../people/TolvaneUserNavBarTitleView'
import { executePushNotificationPermissionFlow } from '../../prompts/pushPermissionFlow'
import { formatSearchAlert } from '../../search/alerts/formatSearchAlert'
import { removeSearchAlertAndSaySo } from '../../search/alerts/removeSearchAlert'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { selectUserType } from '../../store/currentUser'
import { getChatFeedTypedIdByChatTypedId, getEntity } from '../../store/entities/entitySelectors'
import { eventBus } from '../../store/eventBus'
import { ACTION_CHATS_JOINED, ACTION_USER_REMOVED_FROM_CHAT } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Page } from '../../ui/pages/Page'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { LoadingOverlay } from '../../ui/states/LoadingOverlay'
import { color } from '../../ui/theme'
import { ChatRoom } from '../room/ChatRoom'
import { DealDesk } from './DealDesk'
import { findChat } from './findChat'
import { ItemChatMenu } from './ItemChatMenu'
import { SearchAlertStrip } from './SearchAlertStrip'
import { StaySafeWatcher } from './StaySafe'

type RouteProps = ScreenProps<'ITEM_CHAT_PAGE'>
type OwnProps = RouteProps & ProductAndChatProps

const connector = connectTo(
  (state, { chatFeedTypedId, topicTypedId }: OwnProps) => {
    const rowId = chatFeedTypedId ?? getChatFeedTypedIdByChatTypedId(state, topicTypedId)
    const chatFeed = getEntity(state, 'chat_feed', rowId)
    const searchAlert = getEntity(state, 'search_alert', chatFeed?.search_alert?.id)
    return {
      chatFeed,
      searchAlert,
      searchAlertName: searchAlert ? formatSearchAlert(state, searchAlert) : '',
      isPurchaseFlowSupported: state.app.isPurchaseFlowSupported,
      userType: selectUserType(state),
    }
  },
  {
    alertAction,
    productAndChatAction,
    actions: { findChat, removeSearchAlertAndSaySo, tagEvent },
  },
)

type Props = ConnectedProps<typeof connector> & OwnProps

interface State {
  /** The search for the chat is over. */
  hasLooked: boolean
  /** A message or an offer that the page was opened with has yet to go out. */
  isBeginning: boolean
  isVisitingPayPal: boolean
}

class ItemChat extends Component<Props, State> {
  override state: State = {
    hasLooked: false,
    isBeginning: Boolean(this.props.initialMessageAction || this.props.initialCounterOfferAction),
    isVisitingPayPal: false,
  }

  private room = createRef<ChatRoom>()
  private desk = createRef<DealDesk>()
  private subscriptions: { remove(): void }[] = []
  /** Noted before the list marks the chat as read. */
  private lastReadAt = this.props.chatFeed?.last_read_at?.getTime() ?? 0
  private hasRunInitialActions = false
  /** Why the page closes as soon as it is in front. */
  private end?: 'removed' | 'joined'
  /** What a step of the deal has to wait for. */
  private settled: Promise<unknown> = Promise.resolve()

  override componentDidMount() {
    const { actions, userType } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_NAVIGATE_TO_CHAT_PAGE, { message_user_type: userType })
    this.subscriptions = [
      eventBus.addListener(ACTION_USER_REMOVED_FROM_CHAT, this.onRemoved),
      eventBus.addListener(ACTION_CHATS_JOINED, this.onJoined),
      pubsub.addReconnectListener(() => inBackground(() => this.props.actions.findChat(this.props))),
    ]
    if (this.props.isNewChat) this.setState({ hasLooked: true })
    else this.look()
  }

  override componentDidUpdate(before: Props) {
    if (this.props.isChatGone && !before.isChatGone) {
      if (this.props.myRole === 'buyer') this.followListing()
      else this.end ??= 'joined'
    }
    this.leaveAtEnd()
    const me = before.meTolvaneUserTypedId
    if (me !== this.props.meTolvaneUserTypedId && this.props.loggedIn) this.followLogin(before)
    // What the device had kept does not tell whether the offer was sent before the app ended.
    const isKnown = this.props.isFresh || !this.props.initialCounterOfferAction?.resumesAt
    if (this.state.hasLooked && this.isReady && isKnown && !this.hasRunInitialActions) {
      this.hasRunInitialActions = true
      void runAfterInteractions(() => {
        if (this.props.initialPushToMemberList) this.props.onPressTeamMembers()
        this.runActions(this.props)
        this.setState({ isBeginning: false })
      })
    }
  }

  override componentWillUnmount() {
    for (const subscription of this.subscriptions) subscription.remove()
  }

  private get isReady() {
    const { product, topic, topicTypedId } = this.props
    return product !== null && (topic !== null || !topicTypedId)
  }

  private waitFor(work: Promise<unknown>) {
    this.settled = Promise.allSettled([this.settled, work])
  }

  private look = () => {
    const end = () => this.setState({ hasLooked: true })
    this.setState({ hasLooked: false })
    this.props.actions.findChat(this.props).then(end, end)
  }

  /** Loads everything again, since the live channels do not repeat what was missed. */
  private async fetchAgain(topicTypedId: TypedId<'topic'> | undefined) {
    const { productTypedId, productAndChatAction, actions } = this.props
    await productAndChatAction.fetchAll({ productTypedId, topicTypedId, skipEnsureTopic: true })
    await actions.findChat({ productTypedId, topicTypedId })
  }

  /** Goes on with the buyer's chat about the listing, whichever that is by now. */
  private followListing() {
    this.props.setRouteParam({ topicTypedId: undefined, chatFeedTypedId: undefined })
    this.waitFor(this.fetchAgain(undefined))
  }

  /** The chat of an anonymous buyer moves to their account, where it may join one that was there before. */
  private followLogin(before: Props) {
    if (before.myRole === 'buyer') this.followListing()
    else this.waitFor(this.fetchAgain(this.props.topicTypedId))
  }

  /** The buyer has logged in to an account that had a chat about the listing too. */
  private onJoined = (chats: { ended_typed_id: TypedId<'topic'>; topic_typed_id: TypedId<'topic'> }) => {
    if (chats.ended_typed_id !== this.props.topicTypedId) return
    const topicTypedId = chats.topic_typed_id
    const follow = () => this.props.setRouteParam({ topicTypedId, chatFeedTypedId: undefined })
    this.waitFor(this.fetchAgain(topicTypedId).then(follow))
  }

  private async greet(greeting: NonNullable<InitialActions['initialMessageAction']>) {
    const { mfKey, shouldSendHiFirst, etAttributeMessageType = TRACKING_EVENTS.MANUAL_MESSAGE } = greeting
    const room = this.room.current
    if (shouldSendHiFirst && !this.props.topic?.first_message_id)
      await room?.sendText(translate('page.chat.default_message.hi'), TRACKING_EVENTS.AUTO_SAY_HI)
    if (mfKey) await room?.sendText(translate(mfKey), etAttributeMessageType)
  }

  private runActions = (initial: InitialActions = {}) => {
    const { initialMessageAction, initialCounterOfferAction, initialRemoveProductAction } = initial
    if (initialRemoveProductAction)
      this.props.performRemoveProductAsSold(initialRemoveProductAction.soldPrice)
    const leadsOut = initialCounterOfferAction && !('offer' in initialCounterOfferAction)
    if (!(initialMessageAction || initialCounterOfferAction) || !(leadsOut || passesBlocks(this.props)))
      return
    if (initialMessageAction) this.waitFor(this.greet(initialMessageAction))
    if (initialCounterOfferAction) void this.desk.current?.takeOfferAction(initialCounterOfferAction)
  }

  private onRemoved = ({ topic_typed_id }: { topic_typed_id: TypedId<'topic'> }) => {
    if (topic_typed_id === this.props.topicTypedId) this.end = 'removed'
    this.leaveAtEnd()
  }

  /** Leaves only while this page is in front: going back would otherwise close whatever the person has opened above. */
  private leaveAtEnd() {
    const { isScreenActive, navigationAction, alertAction } = this.props
    const { end } = this
    if (!end || !isScreenActive) return
    this.end = undefined
    navigationAction.pop()
    if (end === 'removed') alertAction.ok({ mfKeyTitle: 'page.chat.alert.removed.title' })
  }

  private onSent = () => {
    if (!this.props.topic) this.props.actions.findChat(this.props).catch(ignore)
    inBackground(() => runAfterInteractions(executePushNotificationPermissionFlow))
  }

  private onPressListing = () => {
    const { productTypedId, fromProductDetailPage, myRole, navigationAction } = this.props
    if (fromProductDetailPage) return navigationAction.pop()
    navigationAction.push(PAGE_NAMES.PRODUCT_DETAILS_PAGE, {
      productTypedId,
      fromItemChatPage: myRole === 'buyer' || myRole === 'seller',
      onBack: this.runActions,
      etFrom: 'chat room',
    })
  }

  private onRemoveSearchAlert = () => {
    const { searchAlert, actions } = this.props
    return searchAlert && actions.removeSearchAlertAndSaySo(searchAlert.id)
  }

  private onArchive = () => {
    const { chatFeed, productAndChatAction, navigationAction } = this.props
    navigationAction.pop()
    return chatFeed && productAndChatAction.archiveChatFeed({ chatFeedTypedId: chatFeed.id })
  }

  private beforeSend = () => passesBlocks(this.props)
  private whenSettled = () => this.settled
  private onVisit = (isVisitingPayPal: boolean) => this.setState({ isVisitingPayPal })
  private onSelectCancelDeal = () => this.desk.current?.askToCancelDeal()

  private get searchAlert() {
    const { searchAlert, searchAlertName } = this.props
    return searchAlert && { name: searchAlertName, enabled: searchAlert.enabled }
  }

  private get templateRole() {
    const { props } = this
    const { myRole, them } = props
    const isHindered =
      props.isThemBlocked ||
      props.isBlockedByThem ||
      them?.disabled ||
      them?.is_shutdown ||
      props.getIsProductShutdown()
    if (isHindered) return undefined
    return myRole === 'buyer' || myRole === 'seller' ? myRole : undefined
  }

  private renderTitle() {
    const { props } = this
    if (!props.themTypedId) return undefined
    return (
      <TolvaneUserNavBarTitleView
        isCrowded
        tolvaneUserTypedId={props.themTypedId}
        productTypedId={props.productTypedId}
        onTitlePress={props.gotoThemProfilePage}
        onImagePress={props.gotoThemProfilePage}
        onIconProductPress={props.gotoThemProfilePage}
        onIconThumbUpPress={props.gotoThemTrustListPage}
        onIconFollowerPress={() => props.gotoFollowerListPage(props.themTypedId)}
        onPressTeamMembers={props.onPressTeamMembers}
      />
    )
  }

  private renderMenu() {
    return (
      <ItemChatMenu
        chat={this.props}
        searchAlert={this.searchAlert}
        isChatFeedArchived={this.props.chatFeed?.is_archived}
        onSelectCancelDeal={this.onSelectCancelDeal}
        onSelectRemoveSearchAlert={this.onRemoveSearchAlert}
        onSelectArchiveSearchAlert={this.onArchive}
      />
    )
  }

  private renderChat() {
    const { props } = this
    const { productTypedId, topicTypedId, productBuyerTypedId } = props
    // An owner without a chat has nobody to write to.
    const isAlone = !productBuyerTypedId
    return (
      <>
        <KeyboardHiddenView>
          <ChatProductInfoView
            productTypedId={productTypedId}
            topicTypedId={topicTypedId}
            topicState={props.derivedTopicState}
            productOwner={props.productOwner}
            isProductShutdown={props.getIsProductShutdown()}
            style={styles.listing}
            onPress={this.onPressListing}
          />
          {this.searchAlert && props.chatFeed?.feed_type === 'search_alert' && (
            <SearchAlertStrip {...this.searchAlert} onRemove={this.onRemoveSearchAlert} />
          )}
        </KeyboardHiddenView>
        <ChatRoom
          ref={this.room}
          chatType="itemchat"
          chatTypedId={topicTypedId}
          tempChatTypedId={props.tempChatTypedId}
          extraLambdaArgs={{
            product_id: typeless(productTypedId),
            buyer_id: typeless(productBuyerTypedId),
            owner_id: typeless(props.productOwnerTypedId),
          }}
          from={props.eventAttrSendMessagefrom}
          isScreenActive={props.isScreenActive}
          deal={{ productTypedId, buyerTypedId: productBuyerTypedId }}
          hideInput={isAlone}
          templateRole={this.templateRole}
          isBeginning={this.state.isBeginning}
          areTemplatesPending={!props.fetchedBlockedBy || !props.fetchedBlockedUsers}
          beforeSend={this.beforeSend}
          onSent={this.onSent}
          onMeBlockedThem={props.onMeBlockedThem}
          onThemBlockedMe={props.onThemBlockedMe}
        >
          {!isAlone && (
            <DealDesk
              ref={this.desk}
              chat={props}
              isInFront={props.isScreenActive}
              isPurchaseFlowSupported={props.isPurchaseFlowSupported}
              isBeginning={this.state.isBeginning}
              whenSettled={this.whenSettled}
              onVisit={this.onVisit}
            />
          )}
        </ChatRoom>
      </>
    )
  }

  private renderBody() {
    if (this.isReady) return this.renderChat()
    if (this.state.hasLooked) return <FailedState onRetry={this.look} />
    return (
      <View style={styles.middle}>
        <LoadingIndicator />
      </View>
    )
  }

  override render() {
    const { props } = this
    const makesChatItself =
      props.initialMessageAction || props.initialCounterOfferAction || props.initialRemoveProductAction
    return (
      <Page preformattedTitle={fullNameOf(props.them)} center={this.renderTitle()} right={this.renderMenu()}>
        {this.renderBody()}
        {this.state.isVisitingPayPal && <LoadingOverlay />}
        <ItemChatWatchers logic={props} skipEnsureTopic={Boolean(makesChatItself)} />
        {props.payPalOffered && (
          <StaySafeWatcher
            topicTypedId={props.topicTypedId}
            themTypedId={props.themTypedId}
            since={this.lastReadAt}
            isScreenActive={props.isScreenActive}
            flagUser={props.flagUser}
          />
        )}
      </Page>
    )
  }
}

/** The chat of one buyer with the owner of a listing, in which their deal runs. */
export const ItemChatPage = withProductAndChatLogic<RouteProps>(connector(ItemChat))

const styles = StyleSheet.create({
  listing: { borderRadius: 0, boxShadow: 'none', borderBottomWidth: 1, borderBottomColor: color.hairline },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
