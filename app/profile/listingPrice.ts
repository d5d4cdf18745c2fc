import type { RecordOf } from '../../contract/records'
import { formatPriceWithLocalizationAware } from '../i18n/numbers'

export const priceOf = (
  { price, currency }: RecordOf<'product'>,
  style: 'withComma' | 'withSuffix' = 'withComma',
) => formatPriceWithLocalizationAware({ price, currencyCode: currency, [style]: true })
