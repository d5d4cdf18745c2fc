import { type Product, STATUS_ACTIVE } from '../../contract/listings/listingRecords'
import { sql } from '../database/sql'

export const isOnSale = ({
  product_status,
  disabled,
  is_shutdown,
}: Pick<Product, 'product_status' | 'disabled' | 'is_shutdown'>) =>
  (product_status & STATUS_ACTIVE) !== 0 && !disabled && !is_shutdown

/** `isOnSale` as a condition on the table `product`. */
export const IS_ON_SALE = sql`product.product_status & ${STATUS_ACTIVE} <> 0
  and not product.disabled and not product.is_shutdown`
