import type { RecordOf } from '../../../contract/records'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { isProductJob } from './productStatus'

/** The price as one reads it. A job has none. */
export const priceOf = (product: RecordOf<'product'>, style: 'withComma' | 'withSuffix' = 'withComma') =>
  isProductJob(product)
    ? ''
    : formatPriceWithLocalizationAware({
        price: product.price,
        currencyCode: product.currency,
        [style]: true,
      })
