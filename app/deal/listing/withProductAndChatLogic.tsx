import { Component, type ComponentType, type ReactNode } from 'react'
import { type MaybeId, type MaybeTypedId, type TypedId, typeless } from '../../../contract/values'
import { ErrorCode } from '../../../contract/wire/errors'
import type { Subscription } from '../../../device/core/emitter'
import { requireAuth, showLogin } from '../../account/gates/authGate'
import { presentSellPageWithLocationRequired } from '../../account/gates/presentSellPage'
import { privUserAction } from '../../account/me/privUserAction'
import { askUntilAnswered } from '../../data/cache/asker'
import { isProductJob, isProductSold } from '../../data/records/productStatus'
import { pubsub } from '../../data/road/pubsub'
import { errorCodeOf, errorMessageOf, isOutage } from '../../data/road/requestFailure'
import { alertUnlessTold } from '../../data/road/telling'
import type { Navigator } from '../../navigation/navigationAction'
import { fullNameOf } from '../../people/names'
import { type AlertButton, alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import type { ItemChatAll } from '../../store/entities/entityActions'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES, type RouteName } from '../../store/vocabulary/routeNames'
import { productAndChatAction } from '../productAndChatAction'
import {
  askForFlagReason,
  askWhyRemove,
  type FlagDialogOptions,
  formatListingPrice,
  validCounterOffer,
} from './listingDialogs'
import {
  type ChatAddress,
  isEditedSince,
  type ProductAndChat,
  permissionsOf,
  selectProductAndChat,
} from './productAndChat'

interface HostProps extends ChatAddress {
  routeName: RouteName
  navigationAction: Navigator
  /** The listing's page was opened from its chat, and goes back there. */
  fromItemChatPage?: boolean
}

const connector = connectTo((state, { host }: { host: HostProps }) => selectProductAndChat(state, host), {
  alertAction,
  privUserAction,
  productAndChatAction,
  actions: {
    alertUnlessTold,
    askWhyRemove,
    presentSellPageWithLocationRequired,
    requireAuth,
    showLogin,
    tagEvent,
    validCounterOffer,
  },
})

type Props = ConnectedProps<typeof connector> & {
  host: HostProps
  renderPage(logic: ProductAndChatProps): ReactNode
}

interface State {
  /** The fresh listing has come, or has failed to. */
  hasFetchEnded: boolean
  /** The listing and its chat are shown as the back end knows them, not as the device had kept them. */
  isFresh: boolean
  /** A login elsewhere has joined the chat with another one about the listing. */
  isChatGone: boolean
  /** The viewer's typeless id, if they had no chat about the listing when it was fetched. */
  chatlessId?: MaybeId
}

/** Nobody has read a listing sooner. */
const READING_MS = 1000

class ProductAndChatLogic extends Component<Props, State> {
  override state: State = { hasFetchEnded: false, isFresh: false, isChatGone: false }

  private reconnecting?: Subscription
  private readonly openedAt = Date.now()
  private isTellingOfEdit = false

  override componentDidMount() {
    // The first calls on a line that is back may fail too.
    this.reconnecting = pubsub.addReconnectListener(() => this.fetchAgain(askUntilAnswered))
  }

  override componentDidUpdate({ product: before }: Props) {
    const { product, myRole } = this.props
    // Whoever chats about a listing, or logs in for it, has its page open below and goes by what stood there.
    if (this.isChatPage || myRole === 'seller' || !isEditedSince(before, product)) return
    // A feed may have brought the news, without the pictures.
    this.fetchAgain()
    if (Date.now() - this.openedAt > READING_MS) this.tellOfEdit()
  }

  /** Tells once more after the answer if the listing has changed again meanwhile. */
  private tellOfEdit() {
    if (this.isTellingOfEdit) return
    this.isTellingOfEdit = true
    const told = this.props.product
    const callback = () => {
      this.isTellingOfEdit = false
      if (isEditedSince(told, this.props.product)) this.tellOfEdit()
    }
    this.props.alertAction.ok({ mfKeyTitle: 'interface.listing_changed', callback })
  }

  override componentWillUnmount() {
    this.reconnecting?.remove()
    this.reconnecting = undefined
  }

  private get isChatPage() {
    return this.props.host.routeName === PAGE_NAMES.ITEM_CHAT_PAGE
  }

  private get navigator() {
    return this.props.host.navigationAction
  }

  private fetchAgain(ask = <Reply,>(fetch: () => Promise<Reply>): Promise<Reply | undefined> => fetch()) {
    const { productTypedId, topicTypedId, productAndChatAction } = this.props
    const { onProductDataArrived, onProductDataFailed } = this.operations
    // A page that is closed asks no longer, however long the line stays dead.
    ask(async () =>
      this.reconnecting
        ? productAndChatAction.fetchAll({ productTypedId, topicTypedId, skipEnsureTopic: true })
        : undefined,
    ).then(
      (fetched) => (fetched ? onProductDataArrived(fetched) : onProductDataFailed()),
      onProductDataFailed,
    )
  }

  private edit(params?: { scrollToTeam: true }) {
    if (!this.operations.getCanEditProduct()) return
    const { productTypedId, actions } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_ENTER_EDIT_PRODUCT_PAGE)
    this.navigator.presentModal(PAGE_NAMES.EDIT_PRODUCT_PAGE, { productTypedId, ...params })
  }

  private get chatIds() {
    const { topicTypedId, tempChatTypedId } = this.props
    return { topicTypedId, chatTypedId: topicTypedId, tempChatTypedId }
  }

  private onTopicSelected = (choice: { selectedTopicTypedId: TypedId<'topic'>; soldPrice: number }) => {
    const { selectedTopicTypedId, soldPrice } = choice
    const { productTypedId, topicTypedId, host } = this.props
    if (selectedTopicTypedId === topicTypedId && (this.isChatPage || host.fromItemChatPage)) {
      this.operations.performRemoveProductAsSold(soldPrice)
      if (!this.isChatPage) this.navigator.pop()
      return
    }
    // A chat that is pushed onto a chat would be dropped as the same screen.
    this.navigator[this.isChatPage ? 'replace' : 'push'](PAGE_NAMES.ITEM_CHAT_PAGE, {
      productTypedId,
      topicTypedId: selectedTopicTypedId,
      initialRemoveProductAction: { type: 'remove-as-sold', soldPrice },
    })
  }

  /** Says that a block stands in the way. `wayOut` is the button by which a standing offer can still be ended. */
  private tellOfBlock(kind: 'user_blocked' | 'blocked_by_user', wayOut?: AlertButton) {
    const { alertAction, them } = this.props
    const text = {
      mfKeyTitle: `page.product_details.alert.title.${kind}`,
      mfKeyContent: `page.product_details.alert.content.${kind}`,
      mfArgsContent: { NAME: fullNameOf(them) },
    } as const
    if (wayOut) alertAction.two({ ...text, positive: wayOut, negative: { mfKey: 'verb.close' } })
    else alertAction.ok(text)
  }

  private openProfile(userTypedId: TypedId<'tolvane_user'> | null) {
    if (userTypedId) this.navigator.push(PAGE_NAMES.PROFILE_PAGE, { userTypedId })
  }

  private openTrustList(tolvaneUserTypedId: TypedId<'tolvane_user'> | null) {
    if (tolvaneUserTypedId) this.navigator.push(PAGE_NAMES.TRUST_LIST_PAGE, { tolvaneUserTypedId })
  }

  readonly operations = {
    getIsMyProduct: () => this.props.myRole === 'seller',
    getIsProductSold: () => this.props.product !== null && isProductSold(this.props.product),
    getIsTopicProductDisabled: () => this.props.derivedTopicState === 'state_product_removed',
    getProductIsJob: () => this.props.product !== null && isProductJob(this.props.product),
    getCanEditProduct: () => permissionsOf(this.props).canEditProduct,
    getCanAddItemBackForSale: () => permissionsOf(this.props).canAddItemBackForSale,
    getCanAddDuplicateItemForSale: () => permissionsOf(this.props).canAddDuplicateItemForSale,
    getIsProductShutdown: () => Boolean(this.props.product?.is_shutdown),
    getIsThemShutdown: () => Boolean(this.props.them?.is_shutdown),
    getProductFormattedProductPriceStringWithCurrencySymbol: () => formatListingPrice(this.props.product),
    validCounterOffer: (amount: number) => this.props.actions.validCounterOffer(amount, this.props.product),

    gotoProductOwnerProfilePage: () => this.openProfile(this.props.productOwnerTypedId),
    gotoProductOwnerTrustListPage: () => this.openTrustList(this.props.productOwnerTypedId),
    gotoThemProfilePage: () => {
      const { them, themTypedId } = this.props
      if (them && !them.is_anonymous) this.openProfile(themTypedId)
    },
    gotoThemTrustListPage: () => this.openTrustList(this.props.themTypedId),
    gotoFollowerListPage: (tolvaneUserTypedId: MaybeTypedId<'tolvane_user'>) => {
      if (!tolvaneUserTypedId) return
      this.navigator.push(PAGE_NAMES.FOLLOW_LIST_PAGE, {
        tolvaneUserTypedId,
        isMyProfile: tolvaneUserTypedId === this.props.meTolvaneUserTypedId,
        etFollowActionAttributeVia: 'followers list',
        etFollowAttrVia: 'productdetail_navbar',
        followType: 'follower',
      })
    },
    onPressTeamMembers: () => {
      const { loggedIn, productTypedId, topicTypedId, myRole, actions } = this.props
      if (!loggedIn) return actions.showLogin({}, 'productdetails:team-members')
      if (!topicTypedId) return this.edit({ scrollToTeam: true })
      if (this.isChatPage) {
        const hideTabBar = myRole === 'member' || myRole === 'team-member'
        const params = { productTypedId, topicTypedId, hideTabBar, initialTab: 'members' } as const
        return this.navigator.push(PAGE_NAMES.ITEM_CHAT_MEMBERS_PAGE, params)
      }
      this.navigator.push(PAGE_NAMES.ITEM_CHAT_PAGE, {
        productTypedId,
        topicTypedId,
        fromProductDetailPage: true,
        initialPushToMemberList: true,
      })
    },

    onProductDataArrived: (fetched?: ItemChatAll) =>
      this.setState({
        hasFetchEnded: true,
        isFresh: true,
        isChatGone: false,
        chatlessId: fetched?.topic ? undefined : fetched?.meTolvaneUserTypelessId,
      }),
    onProductDataFailed: (failure?: unknown) => {
      this.setState({ hasFetchEnded: true, isChatGone: errorCodeOf(failure) === ErrorCode.NotFound })
      if (isOutage(failure)) this.fetchAgain(askUntilAnswered)
    },
    retryFetch: () => {
      this.setState({ hasFetchEnded: false })
      this.fetchAgain()
    },
    gotoEditProductPage: () => this.edit(),
    addDuplicateItemForSale: () => {
      const { productTypedId, actions } = this.props
      actions.tagEvent(TRACKING_EVENTS.EVENT_ADD_SAME_ITEM_FOR_SALE)
      actions.presentSellPageWithLocationRequired({ productTypedId, copyProduct: true }, '', false)
    },
    showRelistProductAlert: () => {
      const { productTypedId, alertAction, productAndChatAction } = this.props
      const relist = () =>
        productAndChatAction
          .performRelistProduct({ productTypedId, ...this.chatIds })
          .catch(this.operations.onProductAndChatActionError)
      alertAction.two({
        mfKeyTitle: 'page.group_settings.label.are_you_sure',
        mfKeyContent: 'page.product_details.alert.content.add_item_back_for_sale',
        positive: { mfKey: 'page.product_details.label.add_item_back_for_sale', callback: relist },
        negative: { mfKey: 'verb.cancel' },
      })
    },
    removeProduct: () => {
      const { productTypedId, actions } = this.props
      const { onTopicSelected } = this
      actions.askWhyRemove(productTypedId, {
        onEdit: () => this.edit(),
        onSoldHere: () =>
          this.navigator.presentModal(PAGE_NAMES.CHOOSE_TOPIC_PAGE, { productTypedId, onTopicSelected }),
      })
    },
    performRemoveProductAsSold: (soldPrice: number) => {
      const { productOwnerTypedId: ownerTypedId, topicTypedId, derivedTopicState: topicState } = this.props
      if (!ownerTypedId || !topicTypedId) return
      this.props.productAndChatAction
        .performRemoveProductAsSold({ ...this.chatIds, topicTypedId, soldPrice, ownerTypedId, topicState })
        .catch(this.operations.onProductAndChatActionError)
    },

    flagItem: () => {
      const { productTypedId, actions, alertAction, productAndChatAction } = this.props
      const flag = async (reason: string) => {
        await productAndChatAction.flagProduct({ productTypedId, reason })
        alertAction.ok({ mfKeyContent: 'page.product_details.alert.content.flag_product' })
      }
      actions.requireAuth({ via: `${this.isChatPage ? 'chatpage' : 'productdetails'}:flagitem` }, () =>
        askForFlagReason('page.product_details.label.flag_inappropriate_item', productTypedId, flag),
      )
    },
    flagUser: (extra?: FlagDialogOptions) => {
      const { them, privUserAction } = this.props
      if (!them) return
      const flag = (reason: string) => privUserAction.flagUser(them._id, reason)
      askForFlagReason('page.product_details.label.flag_inappropriate_user', them.id, flag, extra)
    },
    blockUser: () => {
      if (this.props.them) this.props.privUserAction.blockUser(this.props.them._id)
    },
    unblockUser: () => {
      if (this.props.them) this.props.privUserAction.unblockUser(this.props.them._id)
    },
    showUserBlockedAlert: (wayOut?: AlertButton) => this.tellOfBlock('user_blocked', wayOut),
    showBlockedByUserAlert: (wayOut?: AlertButton) => this.tellOfBlock('blocked_by_user', wayOut),
    onMeBlockedThem: () => {
      const { themTypedId, isThemBlocked, privUserAction } = this.props
      if (!themTypedId) return
      if (!isThemBlocked) void privUserAction.addBlockUser(typeless(themTypedId))
      this.operations.showUserBlockedAlert()
    },
    onThemBlockedMe: () => {
      const { themTypedId, isBlockedByThem, privUserAction } = this.props
      if (!themTypedId) return
      if (!isBlockedByThem) void privUserAction.addBlockedBy(typeless(themTypedId))
      this.operations.showBlockedByUserAlert()
    },
    onProductAndChatActionError: (failure: unknown) => {
      const { actions, alertAction, myRole } = this.props
      switch (errorMessageOf(failure)) {
        case 'product_disabled':
          return alertAction.ok({
            mfKeyContent:
              myRole === 'seller'
                ? 'page.product_details.alert.content.your_product_has_been_removed_successfully'
                : 'page.product_details.alert.content.sorry_this_product_has_been_removed',
          })
        case 'product_sold':
          return alertAction.ok({
            mfKeyTitle: 'page.product_details.alert.title.product_bought_by_others',
            mfKeyContent: 'page.product_details.alert.content.product_bought_by_others',
          })
        case 'sender_blocked_recipient':
          return this.operations.onMeBlockedThem()
        case 'sender_is_blocked_by_recipient':
          return this.operations.onThemBlockedMe()
        default:
          actions.alertUnlessTold(failure)
      }
    },
  }

  override render() {
    const { host, renderPage, actions, alertAction, privUserAction, productAndChatAction, ...view } =
      this.props
    return renderPage({ ...view, ...this.operations, ...this.state })
  }
}

const ConnectedLogic = connector(ProductAndChatLogic)

export type ProductAndChatProps = ProductAndChat & ProductAndChatLogic['operations'] & State

/** Returns whether the two may deal with each other, and says why when they may not. */
export function passesBlocks(chat: ProductAndChatProps, wayOut?: AlertButton): boolean {
  if (chat.isThemBlocked) chat.showUserBlockedAlert(wayOut)
  else if (chat.isBlockedByThem) chat.showBlockedByUserAlert(wayOut)
  return !chat.isThemBlocked && !chat.isBlockedByThem
}

/** Gives the listing's page and its chat what they share: who is who, and all that either can do to the listing. */
export function withProductAndChatLogic<Host extends HostProps>(
  Page: ComponentType<Host & ProductAndChatProps>,
): ComponentType<Host> {
  return function WithProductAndChatLogic(host) {
    return <ConnectedLogic host={host} renderPage={(logic) => <Page {...host} {...logic} />} />
  }
}
