import type { TypedId } from '../../../contract/values'
import { Keyboard } from '../../../device/screen/keyboard'
import { requireAuth } from '../../account/gates/authGate'
import {
  listingMenuProps,
  ProductActionMenu,
  type ProductActionMenuProps,
} from '../../deal/listing/ProductActionMenu'
import type { ProductAndChatProps } from '../../deal/listing/withProductAndChatLogic'
import { productAndChatAction } from '../../deal/productAndChatAction'
import iconInvite from '../../img/generated/ic_itemchat_invite.png'
import { pop, push } from '../../navigation/navigationAction'
import { firstNameOf } from '../../people/names'
import type { Thunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { IconButton } from '../../ui/buttons/IconButton'
import { TrustSafetyNavBarButton } from '../../ui/pages/NavBarButton'
import { payoutOf } from './dealBarTable'
import { wayToCancel } from './dealSteps'

const addPeople =
  (
    { myRole, productTypedId, onPressTeamMembers }: ProductAndChatProps,
    topicTypedId: TypedId<'topic'>,
  ): Thunk =>
  (dispatch) =>
    dispatch(
      requireAuth({ via: 'chatpage:add-people' }, () => {
        if (myRole === 'member' || myRole === 'team-member') return onPressTeamMembers()
        dispatch(
          push(PAGE_NAMES.ITEM_CHAT_MEMBERS_PAGE, { productTypedId, topicTypedId, initialTab: 'invite' }),
        )
      }),
    )

const askToLeave =
  (topicTypedId: TypedId<'topic'>): Thunk =>
  (dispatch) => {
    const leave = async () => {
      await dispatch(productAndChatAction.leaveChat({ topicTypedId }))
      dispatch(tagEvent(TRACKING_EVENTS.EVENT_LEAVE_ITEM_CHAT))
      dispatch(pop())
    }
    dispatch(
      alertAction.two({
        mfKeyTitle: 'page.chat.alert.leave_chat.title',
        positive: { mfKey: 'verb.leave', callback: leave },
        negative: { mfKey: 'verb.cancel' },
      }),
    )
  }

const openOrderStatus =
  ({ product, topic, myRole, productBuyer, productOwner }: ProductAndChatProps): Thunk =>
  (dispatch) => {
    if (!product || !topic?.paypal_order_status) return
    dispatch(
      push(PAGE_NAMES.PAYPAL_ORDER_STATUS_PAGE, {
        isMyProduct: myRole === 'seller',
        paypalOrderStatus: topic.paypal_order_status,
        timeline: topic.timeline ?? [],
        buyerTypedId: topic.product_buyer.id,
        ownerTypedId: topic.product_owner.id,
        buyerFirstName: firstNameOf(productBuyer),
        ownerFirstName: firstNameOf(productOwner),
        productCurrencyCode: product.currency,
      }),
    )
  }

type Props = Partial<ProductActionMenuProps> & { chat: ProductAndChatProps }

/** The right end of the chat's navigation bar. */
export function ItemChatMenu({ chat, ...pageProps }: Props) {
  const { topic } = chat
  const isShutdown = chat.getIsProductShutdown()
  const canCancelDeal = wayToCancel(chat) !== null
  // Sellers who read there what they earn would take a payment that PayPal still holds for theirs.
  const isHeld = chat.myRole === 'seller' && !chat.topicIsShipping && !payoutOf(chat)
  const showPaypalOrderStatus = Boolean(topic?.paypal_order_status) && !isHeld
  // A deal outlives its listing.
  if (isShutdown && !canCancelDeal && !showPaypalOrderStatus) return null
  const withoutKeyboard = (flag: () => void) => () => {
    Keyboard.dismiss()
    flag()
  }
  return (
    <>
      {!isShutdown && <TrustSafetyNavBarButton />}
      {topic && !isShutdown && (
        <IconButton
          source={iconInvite}
          mfKeyLabel="page.item_chat_members.title"
          onPress={() => store.dispatch(addPeople(chat, topic.id))}
        />
      )}
      <ProductActionMenu
        {...listingMenuProps(chat)}
        {...pageProps}
        isChat
        canCancelDeal={canCancelDeal}
        showPaypalOrderStatus={showPaypalOrderStatus}
        onSelectFlagUser={withoutKeyboard(chat.flagUser)}
        onSelectFlagItem={withoutKeyboard(chat.flagItem)}
        onSelectLeaveChat={() => topic && store.dispatch(askToLeave(topic.id))}
        onSelectPaypalOrderStatus={() => store.dispatch(openOrderStatus(chat))}
      />
    </>
  )
}
