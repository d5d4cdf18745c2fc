import { formatPriceWithLocalizationAware } from '../i18n/numbers'
import { translate } from '../i18n/translate'

type Bound = number | null | undefined

export function formatPriceFilterText(currencyCode: string | undefined, min: Bound, max: Bound): string {
  const format = (price: Bound) => formatPriceWithLocalizationAware({ price, currencyCode })
  if (typeof max !== 'number')
    return translate('page.search_item.label.price_and_above', { PRICE: format(min) })
  if (typeof min === 'number')
    return translate('page.search_item.label.min_and_max', { MIN: format(min), MAX: format(max) })
  return max === 0
    ? translate('page.search_item.label.free_only')
    : translate('page.search_item.label.price_and_under', { PRICE: format(max) })
}

const PRICE = /^(?:0|[1-9]\d*)(?:\.\d{0,2})?$/

/** The bounds that two typed texts stand for, of which an empty one is none. Null when they are no range. */
export function readPriceRange(minText: string, maxText: string) {
  if ([minText, maxText].some((text) => text && !PRICE.test(text))) return null
  const boundOf = (text: string) => (text ? Number(text) : null)
  const [minPrice, maxPrice] = [boundOf(minText), boundOf(maxText)]
  return (minPrice ?? 0) <= (maxPrice ?? Infinity) ? { minPrice, maxPrice } : null
}
