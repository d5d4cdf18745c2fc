import type { Product } from '../../../contract/listingRecords'
import { isCategoryCar, isCategoryJob, isCategoryProperty } from '../../data/records/productStatus'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { type MessageKey, translate } from '../../i18n/translate'
import { cloneSpecificData, type SpecificField, type SpecificValues } from './specificData'

/** The start that the keys of a vocabulary's texts share. */
export type MessagePrefix =
  `${MessageKey | 'page.product_details.label.rental_period' | 'page.sell_item.label.property.rental_period'}.`

/** A word without a text of its own reads as the empty text. */
export const wordKey = (prefix: MessagePrefix, word: string) => (prefix + word) as MessageKey

type Descriptor = {
  property: SpecificField
  mfKeyLabel: MessageKey
  shouldShowOnly?: { propName: SpecificField; value: string }
} & (
  | { type: 'mfKey'; mfKeyPrefix: MessagePrefix }
  | { type: 'string' }
  | { type: 'number'; mfKey?: MessageKey }
)

const word = (
  property: SpecificField,
  mfKeyLabel: MessageKey,
  mfKeyPrefix: MessagePrefix = `${mfKeyLabel}.`,
) => ({ type: 'mfKey', property, mfKeyLabel, mfKeyPrefix }) as const
const text = (property: SpecificField, mfKeyLabel: MessageKey) =>
  ({ type: 'string', property, mfKeyLabel }) as const
const number = (property: SpecificField, mfKeyLabel: MessageKey, mfKey?: MessageKey) =>
  ({ type: 'number', property, mfKeyLabel, mfKey }) as const

// biome-ignore format: one row a line
const VIEW_CAR_SPECIFIC_DATA_ARRAY: readonly Descriptor[] = [
  word('carMake', 'page.sell_item.car.make'),
  text('carModel', 'page.sell_item.car.model'),
  text('carYearString', 'page.sell_item.car.year'),
  number('carDistanceString', 'page.sell_item.car.distance', 'page.product_details.label.car_distance'),
  word('carBodyType', 'page.sell_item.car.body_type'),
  number('carEngineSizeString', 'page.sell_item.car.engine_size', 'page.product_details.label.car_engine_size'),
  word('carFuelType', 'page.sell_item.car.fuel_type'),
  number('carFuelConsumptionString', 'page.sell_item.car.fuel_consumption', 'page.product_details.label.car_fuel_consumption'),
  number('carAccelerationString', 'page.sell_item.car.acceleration', 'page.product_details.label.car_acceleration'),
  word('carTransmission', 'page.sell_item.car.transmission'),
  word('carDrivetrain', 'page.sell_item.car.drivetrain'),
  number('carDoorsString', 'page.sell_item.car.doors'),
  number('carSeatsString', 'page.sell_item.car.seats'),
  word('carColor', 'page.sell_item.car.color'),
  number('carCO2EmissionsString', 'page.sell_item.car.co2_emissions', 'page.product_details.label.car_co2_emissions'),
  text('carInsuranceGroup', 'page.sell_item.car.insurance_group'),
  number('carAnnualTaxString', 'page.sell_item.car.annual_tax_currency'),
]

const VIEW_PROPERTY_SPECIFIC_DATA_ARRAY: readonly Descriptor[] = [
  word('propertyType', 'page.sell_item.property.property_type'),
  {
    ...word(
      'propertyRentalPeriod',
      'page.sell_item.property.rental_period',
      'page.product_details.label.rental_period.',
    ),
    shouldShowOnly: { propName: 'propertySellType', value: 'rental' },
  },
  {
    ...word('propertySellType', 'page.sell_item.property.sell_type'),
    shouldShowOnly: { propName: 'propertySellType', value: 'sale' },
  },
  word('propertyNumberOfBedrooms', 'page.sell_item.property.number_of_bedrooms'),
]

const VIEW_JOB_SPECIFIC_DATA_ARRAY: readonly Descriptor[] = [
  text('jobCompanyName', 'page.sell_item.job.company_name'),
  word('jobIndustry', 'job.industry'),
  word('jobContractType', 'job.contract_type'),
  word('jobTimeType', 'job.time_type'),
]

function descriptorsOf(categoryTypedId: string) {
  if (isCategoryCar(categoryTypedId)) return VIEW_CAR_SPECIFIC_DATA_ARRAY
  if (isCategoryJob(categoryTypedId)) return VIEW_JOB_SPECIFIC_DATA_ARRAY
  return isCategoryProperty(categoryTypedId) ? VIEW_PROPERTY_SPECIFIC_DATA_ARRAY : []
}

function valueText(descriptor: Descriptor, values: SpecificValues): string {
  const { shouldShowOnly: only, property } = descriptor
  const value = values[property]
  if (typeof value !== 'string' || (only && values[only.propName] !== only.value)) return ''
  if (descriptor.type === 'string') return value
  if (descriptor.type === 'mfKey') return translate(wordKey(descriptor.mfKeyPrefix, value))
  const NUM = Number.parseFloat(value)
  if (!Number.isFinite(NUM)) return ''
  return descriptor.mfKey ? translate(descriptor.mfKey, { NUM }) : `${NUM || ''}`
}

/** What the listing of a car, a property or a job says of itself, as ready texts; nothing for any other. */
export function specificDataRows(product: Pick<Product, 'category' | 'currency' | 'specific_data'>) {
  const values = cloneSpecificData(product, {})
  const CURRENCY = getCurrencySymbolByCurrencyCode(product.currency)
  return descriptorsOf(product.category.id)
    .map((row) => ({ label: translate(row.mfKeyLabel, { CURRENCY }), value: valueText(row, values) }))
    .filter(({ value }) => value !== '')
}
