import type { SpecialCategory } from '../../../contract/listings/listingRecords'
import { LONGEST_DESCRIPTION } from '../../../contract/listings/listings'
import type { SpecificKey } from '../../../contract/listings/listingVocabularies'
import * as words from '../../../contract/listings/listingVocabularies'
import type { MessageKey } from '../../i18n/translate'
import { PRODUCT_DESCRIPTION_WORD_LIMIT } from '../../store/vocabulary/limits'

/** The start that the keys of a vocabulary's texts share. */
export type MessagePrefix =
  `${MessageKey | 'page.product_details.label.rental_period' | 'page.sell_item.label.property.rental_period'}.`

import type { ValidityFlag } from '../item/validation'

interface FieldBase {
  field: Exclude<SpecificKey, 'car_selling_car'> | 'itemName' | 'itemDescription' | 'itemPriceString'
  label: MessageKey
  /** False for a field that the label does not call optional. */
  optional?: false
  validity?: ValidityFlag
}

export interface TextField extends FieldBase {
  input: 'singleline' | 'multiline' | 'number' | 'price'
  maxLength?: number
  unit?: MessageKey
  /** How the listing's page words the number, where it does not stand alone. */
  shown?: MessageKey
  /** Groups the thousands, and shows so many decimals. */
  decimals?: number
}

export interface ChoiceField extends FieldBase {
  input: 'choice'
  words: readonly string[]
  /** The start that the keys of the words' texts share. Without one, the words are shown as they are. */
  prefix?: MessagePrefix
  /** The same for a row that is a unit, and shows no more than the chosen word. */
  unitPrefix?: MessagePrefix
}

export type Field = TextField | ChoiceField

const FIRST_SINGLE_YEAR = 1990
const thisYear = new Date().getFullYear()

const CAR_YEARS = [
  ...Array.from({ length: thisYear - FIRST_SINGLE_YEAR + 1 }, (_, age) => `${thisYear - age}`),
  ...Array.from({ length: 8 }, (_, age) => `${FIRST_SINGLE_YEAR - 10 * (age + 1)}s`),
]

const choice = (
  field: Field['field'],
  label: MessageKey,
  list: readonly string[],
  rest?: Partial<ChoiceField>,
): ChoiceField => ({
  input: 'choice',
  field,
  label,
  words: list,
  prefix: `${label}.`,
  ...rest,
})

const typed =
  (input: TextField['input'], usualLength?: number) =>
  (field: Field['field'], label: MessageKey, rest?: Partial<TextField>): TextField => ({
    input,
    field,
    label,
    maxLength: usualLength,
    ...rest,
  })

const line = typed('singleline', PRODUCT_DESCRIPTION_WORD_LIMIT)
const number = typed('number', 10)
const money = typed('price', 10)

const needed = (validity: ValidityFlag) => ({ optional: false, validity }) as const

export const NAME = line('itemName', 'page.sell_item.label.name_of_item', needed('itemNameIsValid'))
export const DESCRIPTION = typed('multiline', LONGEST_DESCRIPTION)(
  'itemDescription',
  'page.sell_item.label.write_a_short_description',
)
export const PRICE = money('itemPriceString', 'page.sell_item.label.price_currency', {
  validity: 'itemPriceIsValid',
  maxLength: 12,
})

// biome-ignore format: one row a line
const CAR_FIELDS = [
  choice('car_make', 'page.sell_item.car.make', words.CAR_MAKE_LIST, needed('carMakeIsValid')),
  line('car_model', 'page.sell_item.car.model', needed('carModelIsValid')),
  choice('car_year', 'page.sell_item.car.year', CAR_YEARS, { ...needed('carYearIsValid'), prefix: undefined }),
  number('car_distance', 'page.sell_item.car.distance', { decimals: 0, validity: 'carDistanceIsValid', shown: 'page.product_details.label.car_distance' }),
  choice('car_body_type', 'page.sell_item.car.body_type', words.CAR_BODY_TYPES),
  number('car_engine_size', 'page.sell_item.car.engine_size', { decimals: 1, unit: 'page.sell_item.car.engine_size.unit', shown: 'page.product_details.label.car_engine_size' }),
  choice('car_fuel_type', 'page.sell_item.car.fuel_type', words.CAR_FUEL_TYPES),
  number('car_fuel_consumption', 'page.sell_item.car.fuel_consumption', { decimals: 0, unit: 'page.sell_item.car.fuel_consumption.unit', shown: 'page.product_details.label.car_fuel_consumption' }),
  number('car_acceleration', 'page.sell_item.car.acceleration', { decimals: 0, unit: 'page.sell_item.car.acceleration.unit', shown: 'page.product_details.label.car_acceleration' }),
  choice('car_transmission', 'page.sell_item.car.transmission', words.CAR_TRANSMISSION_TYPES),
  choice('car_drivetrain', 'page.sell_item.car.drivetrain', words.CAR_DRIVETRAIN),
  number('car_doors', 'page.sell_item.car.doors', { maxLength: 2 }),
  number('car_seats', 'page.sell_item.car.seats', { maxLength: 2 }),
  choice('car_color', 'page.sell_item.car.color', words.CAR_COLOR),
  number('car_co2_emissions', 'page.sell_item.car.co2_emissions', { maxLength: 3, unit: 'page.sell_item.car.co2_emissions.unit', shown: 'page.product_details.label.car_co2_emissions' }),
  choice('car_insurance_group', 'page.sell_item.car.insurance_group', words.CAR_INSURANCE_GROUP, { prefix: undefined }),
  money('car_annual_tax', 'page.sell_item.car.annual_tax_currency'),
]

export const SALARY_FROM = money(
  'job_salary_from',
  'page.sell_item.job.salary_currency',
  needed('jobSalaryFromIsValid'),
)
export const SALARY_TO = money('job_salary_to', 'page.sell_item.job.salary_to', needed('jobSalaryToIsValid'))
export const SALARY_UNIT = choice('job_salary_unit', 'job.salary_unit', words.JOB_SALARY_UNITS, {
  unitPrefix: 'job.salary_unit.',
})

const JOB_FIELDS = [
  line('job_company_name', 'page.sell_item.job.company_name'),
  choice('job_industry', 'job.industry', words.JOB_INDUSTRY_TYPES),
  choice('job_contract_type', 'job.contract_type', words.JOB_CONTRACT_TYPES),
  choice('job_time_type', 'job.time_type', words.JOB_TIME_TYPES),
]

export const SELL_TYPE = choice(
  'property_sell_type',
  'page.sell_item.property.sell_type.for_sale_or_rent',
  words.PROPERTY_SELL_TYPES,
  {
    prefix: 'page.sell_item.property.sell_type.',
  },
)
export const RENTAL_PERIOD = choice(
  'property_rental_period',
  'page.sell_item.property.rental_period',
  words.PROPERTY_RENTAL_PERIODS,
  {
    unitPrefix: 'page.sell_item.label.property.rental_period.',
  },
)

const PROPERTY_FIELDS = [
  choice('property_type', 'page.sell_item.property.property_type', words.PROPERTY_TYPES),
  choice(
    'property_number_of_bedrooms',
    'page.sell_item.property.number_of_bedrooms',
    words.PROPERTY_NUMBER_OF_BEDROOMS,
  ),
]

/** The rows of a category's own, in the form and on the listing's page. */
export const CATEGORY_FIELDS: Record<SpecialCategory, readonly Field[]> = {
  cars: CAR_FIELDS,
  jobs: JOB_FIELDS,
  property: PROPERTY_FIELDS,
}

/** The fields in the order in which the keyboard's "Next" leads through them. */
export const FOCUS_ORDER: readonly Field[] = [
  NAME,
  DESCRIPTION,
  PRICE,
  SALARY_FROM,
  SALARY_TO,
  SALARY_UNIT,
  ...Object.values(CATEGORY_FIELDS)
    .flat()
    .filter(({ input }) => input !== 'choice'),
]
