import type { Product, SpecialCategory } from '../../../contract/listings/listingRecords'
import { specialCategoryOf } from '../../../contract/listings/listingVocabularies'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { type MessageKey, translate } from '../../i18n/translate'
import { CATEGORY_FIELDS, type Field, type MessagePrefix, RENTAL_PERIOD, SELL_TYPE } from '../form/fields'
import { cloneSpecificData, type Specifics } from './specificData'

/** A word without a text of its own reads as the empty text. */
export const wordKey = (prefix: MessagePrefix, word: string) => (prefix + word) as MessageKey

const RENTED: Field = { ...RENTAL_PERIOD, prefix: 'page.product_details.label.rental_period.' }
const SOLD: Field = { ...SELL_TYPE, label: 'page.sell_item.property.sell_type' }

/** The rows of the form and, for a home, the one that says how it is let or that it is sold. */
function rowsOf(category: SpecialCategory | undefined, { property_sell_type }: Specifics) {
  if (!category) return []
  if (category !== 'property') return CATEGORY_FIELDS[category]
  const terms = property_sell_type === 'rental' ? RENTED : SOLD
  return [...CATEGORY_FIELDS.property.slice(0, 1), terms, ...CATEGORY_FIELDS.property.slice(1)]
}

function valueText(row: Field, value: unknown): string {
  if (typeof value !== 'string') return ''
  if (row.input === 'choice') return row.prefix ? translate(wordKey(row.prefix, value)) : value
  if (row.input === 'singleline') return value
  const NUM = Number.parseFloat(value)
  if (!Number.isFinite(NUM)) return ''
  return row.shown ? translate(row.shown, { NUM }) : `${NUM || ''}`
}

/** What the listing of a car, a property or a job says of itself, as ready texts; nothing for any other. */
export function specificDataRows(product: Pick<Product, 'category' | 'currency' | 'specific_data'>) {
  const values: Record<string, unknown> & Specifics = cloneSpecificData(product, {})
  const CURRENCY = getCurrencySymbolByCurrencyCode(product.currency)
  return rowsOf(specialCategoryOf(product.category.id), values)
    .map((row) => ({ label: translate(row.label, { CURRENCY }), value: valueText(row, values[row.field]) }))
    .filter(({ value }) => value !== '')
}
