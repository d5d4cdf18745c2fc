import type { SearchAlert } from '../../../contract/listings/listingRecords'
import { plainLine } from '../../../contract/plainWords'
import type { RecordOf } from '../../../contract/records'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { composeKey, list, translate } from '../../i18n/translate'
import type { RootState } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'

type Criteria = Pick<SearchAlert, 'search_keyword' | 'categories' | 'min_price' | 'max_price' | 'currency'>

export const categoryNameOf = ({ key, name }: RecordOf<'category'>) =>
  translate(composeKey(`category.${key}`), {}, name)

const LONGEST_NAME = 40

/** Somebody else may have chosen the words, which the app puts between quotation marks. */
function quotedWords(keyword: string) {
  const words = plainLine(keyword.replace(/[\p{Quotation_Mark}\p{Sk}\p{Lm}′″‴]/gu, ''))
  return words.length > LONGEST_NAME ? `${words.slice(0, LONGEST_NAME)}…` : words
}

/** What an alert is called: by its words, else by its categories, else by its prices. */
export function formatSearchAlert(state: RootState, alert: Criteria): string {
  const { search_keyword, categories, min_price, max_price, currency } = alert
  if (search_keyword) return quotedWords(search_keyword)
  if (categories.length > 0) {
    const known = categories.flatMap((id) => getEntity(state, 'category', id) ?? [])
    return list(known.map(categoryNameOf))
  }
  const [MIN, MAX] = [min_price, max_price].map(
    (price) => price && formatPriceWithLocalizationAware({ price, currencyCode: currency }),
  )
  if (MIN && MAX) return translate('page.search_item.label.min_and_max', { MIN, MAX })
  if (MIN) return translate('page.search_item.label.price_and_above', { PRICE: MIN })
  return MAX ? translate('page.search_item.label.price_and_under', { PRICE: MAX }) : ''
}
