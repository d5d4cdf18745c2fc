import type { TypedId } from '../../../contract/values'
import { runAfterInteractions } from '../../../device/screen/interactions'
import type { Navigator } from '../../navigation/navigationAction'
import type { TypedPrice } from '../../ui/forms/typedNumbers'

interface Sale {
  selectedTopicTypedId: TypedId<'topic'>
  soldPrice: number
}

interface SaleReceiver {
  /** Called once the modal has closed; not at all when the person backs out. */
  onTopicSelected(sale: Sale): void
}

declare module '../../navigation/routes' {
  interface RouteParams {
    ChooseTopicPage: SaleReceiver & { productTypedId: TypedId<'product'> }
    InputSoldAmountPage: SaleReceiver & { selectedTopicTypedId: TypedId<'topic'> }
  }
}

/** A page that is on its way out is no longer active, so a second tap reports nothing. */
export function reportSale(
  page: SaleReceiver & { navigationAction: Navigator; isScreenActive: boolean },
  sale: Sale,
) {
  if (!page.isScreenActive) return
  page.navigationAction.dismissModal()
  void runAfterInteractions(() => page.onTopicSelected(sale))
}

/** What the field holds after a keystroke. Nothing means the listed price, and more than that is refused. */
export function typedSoldPrice(typed: TypedPrice, listedPrice: number): TypedPrice | null {
  if (Number.isNaN(typed.price)) return { priceText: '', price: listedPrice }
  return typed.price <= listedPrice ? typed : null
}
