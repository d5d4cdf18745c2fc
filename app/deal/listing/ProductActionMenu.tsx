import { isCategoryJob } from '../../data/records/productStatus'
import type { MessageKey } from '../../i18n/translate'
import { push } from '../../navigation/navigationAction'
import { store } from '../../store/currentStore'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { type MenuAction, TolvaneActionSheet } from '../../ui/dialogs/TolvaneActionSheet'
import { permissionsOf } from './productAndChat'
import type { ProductAndChatProps } from './withProductAndChatLogic'

/** The part of the menu's properties that is the same on the listing's page and in its chat. */
export const listingMenuProps = (logic: ProductAndChatProps) => ({
  product: logic.product,
  myRole: logic.myRole,
  isProductSold: logic.getIsProductSold(),
  isThemBlocked: logic.isThemBlocked,
  ...permissionsOf(logic),
  onSelectEditItem: logic.gotoEditProductPage,
  onSelectAddItemBackForSale: logic.showRelistProductAlert,
  onSelectAddDuplicateItemForSale: logic.addDuplicateItemForSale,
  onSelectRemoveProduct: logic.removeProduct,
  onSelectUnblockUser: logic.unblockUser,
  onSelectBlockUser: logic.blockUser,
  onSelectFlagUser: () => logic.flagUser(),
  onSelectFlagItem: logic.flagItem,
})

export interface ProductActionMenuProps extends ReturnType<typeof listingMenuProps> {
  isChat?: boolean
  isChatFeedArchived?: boolean
  /** The saved search that began the chat. */
  searchAlert?: { name: string; enabled: boolean } | null
  canCancelDeal?: boolean
  showPaypalOrderStatus?: boolean
  onSelectLeaveChat?(): void
  onSelectCancelDeal?(): void
  onSelectPaypalOrderStatus?(): void
  onSelectRemoveSearchAlert?(): void
  onSelectArchiveSearchAlert?(): void
}

type LabelOf<Key> = Key extends `page.product_details.label.${infer Label}` ? Label : never

/** The last part of a key of the listing's labels. */
export type ListingLabel = LabelOf<MessageKey>

const entry = (label: ListingLabel, callback: MenuAction['callback']): MenuAction => ({
  mfKey: `page.product_details.label.${label}`,
  callback,
})

const openTrustAndSafety = () => store.dispatch(push(PAGE_NAMES.TRUST_SAFETY_PAGE))

function offSaleEntry(props: ProductActionMenuProps) {
  if (props.canAddItemBackForSale) return entry('add_item_back_for_sale', props.onSelectAddItemBackForSale)
  if (!props.canAddDuplicateItemForSale)
    return !props.isProductSold && entry('remove_this_item', props.onSelectRemoveProduct)
  const isJob = isCategoryJob(props.product?.category.id)
  const label = isJob ? 'add_deplicate_listing' : 'add_duplicate_item_for_sale'
  return entry(label, props.onSelectAddDuplicateItemForSale)
}

export function menuEntries(props: ProductActionMenuProps): MenuAction[] {
  if (!props.product) return []
  const { isChat } = props
  const alert = isChat ? props.searchAlert : null
  const block = props.isThemBlocked
    ? entry('unblock_this_user', props.onSelectUnblockUser)
    : entry('block_this_user', props.onSelectBlockUser)
  const flagUser = entry('flag_inappropriate_user', props.onSelectFlagUser)
  const flagItem = entry('flag_inappropriate_item', props.onSelectFlagItem)

  type Entries = (MenuAction | false | null | undefined)[]
  const byRole: Record<typeof props.myRole, Entries> = {
    seller: [
      props.canEditProduct && { mfKey: 'page.sell_item.title.edit_item', callback: props.onSelectEditItem },
      offSaleEntry(props),
      isChat && block,
      isChat && flagUser,
    ],
    buyer: [
      block,
      flagItem,
      flagUser,
      alert?.enabled && {
        ...entry('remove_alert_for_', props.onSelectRemoveSearchAlert),
        mfArgs: { NAME: alert.name },
      },
      alert &&
        !props.isChatFeedArchived && { mfKey: 'verb.archive', callback: props.onSelectArchiveSearchAlert },
    ],
    member: [flagItem, entry('leave_conversation', props.onSelectLeaveChat)],
    'team-member': [flagItem],
  }
  const aboutListing: Entries = [
    { mfKey: 'page.settings.label.trust_safety', callback: openTrustAndSafety },
    ...byRole[props.myRole],
  ]
  const entries: Entries = [
    ...(props.product.is_shutdown ? [] : aboutListing),
    props.showPaypalOrderStatus && entry('item_status', props.onSelectPaypalOrderStatus),
    props.canCancelDeal && entry('cancel_this_deal', props.onSelectCancelDeal),
  ]
  return entries.flatMap((offered) => offered || [])
}

/** What the viewer can do with the listing, the other side and the deal. */
export function ProductActionMenu({ tintColor, ...props }: ProductActionMenuProps & { tintColor?: string }) {
  return <TolvaneActionSheet actions={menuEntries(props)} tintColor={tintColor} />
}
