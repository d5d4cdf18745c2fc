import type { Product } from '../../../contract/listings/listingRecords'
import { isCategoryJob } from '../../data/records/productStatus'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import { cloneSpecificData } from '../../sell/item/specificData'
import { specificDataRows } from '../../sell/item/specificDataView'

type Listing = Pick<Product, 'category' | 'currency' | 'specific_data'>

const grouped = (amount: string) =>
  formatPriceWithLocalizationAware({ price: Number(amount), withComma: true })

function salaryText(product: Listing): string {
  const { job_salary_from: FROM, job_salary_to: TO, job_salary_unit: UNIT } = cloneSpecificData(product, {})
  if (!FROM) return translate('page.product_details.label.negotiable_salary')
  const CURRENCY = getCurrencySymbolByCurrencyCode(product.currency)
  return translate(`page.product_details.label.${TO ? 'ranged' : 'single'}_salary`, {
    CURRENCY,
    FROM: grouped(FROM),
    TO: TO && grouped(TO),
    UNIT,
  })
}

/** What the listing of a car, a home or a job tells beyond its description. */
export function categoryFields(product: Listing): { label: string; value: string }[] {
  const rows = specificDataRows(product)
  if (!isCategoryJob(product.category.id)) return rows
  return [{ label: translate('page.product_details.label.salary'), value: salaryText(product) }, ...rows]
}
