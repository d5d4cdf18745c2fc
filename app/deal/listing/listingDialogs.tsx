import { type TypedId, typeless } from '../../../contract/values'
import { Keyboard } from '../../../device/screen/keyboard'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import type { MessageKey } from '../../i18n/translate'
import type { Thunk } from '../../store/action'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { alertAction } from '../../store/alerts/alertAction'
import { inBackground } from '../../store/inBackground'
import { textKey } from '../../store/storage/keptTexts'
import { CommentDialog } from '../../ui/dialogs/CommentDialog'
import { showSheet } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { productAndChatAction } from '../productAndChatAction'
import type { ProductAndChat } from './productAndChat'
import { RemoveProductRemarkDialog } from './RemoveProductRemarkDialog'

type Listing = ProductAndChat['product']

export const formatListingPrice = (product: Listing, price = product?.price): string =>
  product ? formatPriceWithLocalizationAware({ price, currencyCode: product.currency, withComma: true }) : ''

/** The least amount that rounds up to the smallest coin. */
const LEAST_OFFER = 0.005

/** Returns whether the amount can be offered, and says so when it can't. */
export const validCounterOffer =
  (amount: number, product: Listing): Thunk<boolean> =>
  (dispatch) => {
    if (amount >= LEAST_OFFER) return true
    dispatch(
      alertAction.ok({
        mfKeyTitle: 'page.product_details.alert.title.invalid_offer_price',
        mfKeyContent: 'page.product_details.alert.content.invalid_offer_price',
        mfArgsContent: { PRICE: formatListingPrice(product) },
      }),
    )
    return false
  }

const REMARK_TEXTS = {
  sold_somewhere_else: {
    mfKeyTitle: 'page.choose_topic.label.congrats',
    mfKeyPlaceholder: 'page.product_details.label.where_did_you_sell_it',
  },
  other_reason: {
    mfKeyTitle: 'page.product_details.action_sheet.item.other_reason',
    mfKeyPlaceholder: 'page.product_details.label.why_are_you_removing_it',
  },
} as const

const removeWithRemark =
  (productTypedId: TypedId<'product'>, reason: keyof typeof REMARK_TEXTS): Thunk =>
  (dispatch) => {
    const remove = (remark: string) => {
      void TolvaneDialog.dismiss()
      return dispatch(
        productAndChatAction.performRemoveProduct({ productTypedId, reason, remark: { remark } }),
      )
    }
    showSheet({
      onDismissAnimationStart: Keyboard.dismiss,
      renderDialog: () => (
        <RemoveProductRemarkDialog
          {...REMARK_TEXTS[reason]}
          keptAs={textKey('removal', reason, productTypedId)}
          onCloseButtonPressed={TolvaneDialog.dismiss}
          onRemoveProductButtonPressed={remove}
        />
      ),
    })
  }

/**
 * Asks why the listing is to be removed. Two of the answers do not remove it: for those the page says what happens
 * next.
 */
export const askWhyRemove =
  (productTypedId: TypedId<'product'>, page: { onSoldHere(): void; onEdit(): void }): Thunk =>
  (dispatch) => {
    const { performRemoveProduct, saveRemoveProductReason } = productAndChatAction
    const edit = () => {
      const productTypelessId = typeless(productTypedId)
      inBackground(() => dispatch(saveRemoveProductReason({ productTypelessId, reason: 'edit' })))
      page.onEdit()
    }
    const answers = [
      ['i_sold_it_on_tolvane', page.onSoldHere],
      ['i_want_to_edit_my_listing', edit],
      ['i_am_keeping_the_item', () => dispatch(performRemoveProduct({ productTypedId, reason: 'keep' }))],
      ['i_sold_it_somewhere_else', () => dispatch(removeWithRemark(productTypedId, 'sold_somewhere_else'))],
      ['other_reason', () => dispatch(removeWithRemark(productTypedId, 'other_reason'))],
    ] as const
    dispatch(
      actionSheetAction.show({
        mfKeyTitle: 'page.product_details.action_sheet.title.remove_item',
        items: answers.map(([answer, callback]) => ({
          mfKey: `page.product_details.action_sheet.item.${answer}`,
          callback,
        })),
      }),
    )
  }

/** Callbacks for an opener that shows something else when the person decides against the report. */
export interface FlagDialogOptions {
  onPressCloseButton?(): void
  onPressNegativeButton?(): void
}

export const askForFlagReason = (
  mfKeyTitle: MessageKey,
  flagged: TypedId<'product' | 'tolvane_user'>,
  flag: (reason: string) => unknown,
  extra?: FlagDialogOptions,
) =>
  CommentDialog.show({
    mfKeyTitle,
    mandatoryComment: true,
    mfKeyPositive: 'verb.flag',
    mfKeyNegative: 'verb.cancel',
    mfKeyTextInputPlaceholder: 'page.product_details.placeholder.flag_reason',
    keptAs: textKey('report', flagged),
    onPressPositiveButton: flag,
    ...extra,
  })
