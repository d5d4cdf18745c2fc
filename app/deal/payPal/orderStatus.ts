import type { Money, PayPalOrderStatus, TimelineStep } from '../../../contract/deals/chatRecords'
import type { TypedId } from '../../../contract/values'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { composeKey, translate } from '../../i18n/translate'
import { asLaterOffer } from '../steps/laterOffers'

/** A deal that was paid by PayPal, for one of its sides to look at. */
export interface PaidDeal {
  isMyProduct: boolean
  paypalOrderStatus: PayPalOrderStatus
  /** Newest first. */
  timeline: readonly TimelineStep[]
  buyerTypedId: TypedId<'tolvane_user'>
  ownerTypedId: TypedId<'tolvane_user'>
  buyerFirstName: string
  ownerFirstName: string
  productCurrencyCode: string
}

/** A fee of 0 is shown as a number, since "-Free" would make no sense. */
const amount = ({ value, currency_code }: Money) =>
  getCurrencySymbolByCurrencyCode(currency_code) +
  formatPriceWithLocalizationAware({ price: value, disableFree: true })

export function paymentRows({ isMyProduct, paypalOrderStatus: { payment } }: PaidDeal) {
  if (!isMyProduct) return [{ name: 'order_total', value: amount(payment.total) }] as const
  return [
    { name: 'item_subtotal', value: amount(payment.total) },
    { name: 'paypal_fee', value: `-${amount(payment.paypal_fee)}` },
    { name: 'platform_fee', value: `-${amount(payment.platform_fee)}` },
    { name: 'order_income', value: amount(payment.net_amount) },
  ] as const
}

/** Empty for a step that has no words for this viewer. */
export function timelineText(deal: PaidDeal, step: TimelineStep): string {
  const sender = { [deal.buyerTypedId]: 'buyer', [deal.ownerTypedId]: 'seller' }[step.sender_typed_id]
  const viewer = deal.isMyProduct ? 'seller' : 'buyer'
  // A later offer by PayPal has no words of its own here, and may be the one that was paid.
  const type =
    step.type === 'system:paypal_offer' ? step.type : asLaterOffer(step.type, step.counter_offer_count)
  const data = step.message_data ?? {}
  return translate(composeKey(`page.chat.system_message.${type}.label.${viewer}_sees_${sender}`), {
    BUYER_FIRST_NAME: deal.buyerFirstName,
    SELLER_FIRST_NAME: deal.ownerFirstName,
    FORMATTED_PRICE: formatPriceWithLocalizationAware({
      price: step.content,
      currencyCode: deal.productCurrencyCode,
    }),
    ADDRESS: data.shipping_address ?? '',
    BUYER_CONFIRM_EXCHANGED: String(Boolean(data.buyer_confirm_exchanged)),
    OWNER_CONFIRM_EXCHANGED: String(Boolean(data.owner_confirm_exchanged)),
  })
}
