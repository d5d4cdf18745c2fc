import type { RecordOf } from '../../../contract/records'

/** What the page tells its content of the listing and the viewer, and what it does for it. */
export interface DetailProps {
  product: RecordOf<'product'>
  productOwner: RecordOf<'tolvane_user'> | null | undefined
  isMyProduct: boolean
  isProductSold: boolean
  isProductShutdown: boolean
  /** Removed by its owner. */
  isProductDisabled: boolean
  isProductPromoted: boolean
  productIsJob: boolean
  canEditProduct: boolean
  canAddItemBackForSale: boolean
  canAddDuplicateItemForSale: boolean
  canRenderOfferRow: boolean
  /** An offer stands between the viewer and the owner. */
  isBargaining: boolean
  isScreenActive: boolean
  gotoEditProductPage(): void
  onPricePress(): void
  onPressOffer(): void
  onExtraProductImagePress(): void
  onPressRemoveItem(): void
  onAddDuplicateItemForSaleButtonPress(): void
  onAddItemBackForSaleButtonPress(): void
  onPressTeamMembers(): void
}
