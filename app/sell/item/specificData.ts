import type { Product } from '../../../contract/listingRecords'
import {
  ALL_SPECIFIC_KEYS,
  SPECIFIC_KEYS,
  type SpecificKey,
  type SpecificKind,
} from '../../../contract/listingVocabularies'
import type { SellItemState } from './sellItem'

/** The field of the sell item that holds each key of a listing's `specific_data`. */
export const SPECIFIC_FIELDS = {
  car_selling_car: 'carSellingCar',
  car_year: 'carYearString',
  car_distance: 'carDistanceString',
  car_engine_size: 'carEngineSizeString',
  car_fuel_consumption: 'carFuelConsumptionString',
  car_acceleration: 'carAccelerationString',
  car_doors: 'carDoorsString',
  car_seats: 'carSeatsString',
  car_co2_emissions: 'carCO2EmissionsString',
  car_annual_tax: 'carAnnualTaxString',
  car_age_type: 'carAgeType',
  car_make: 'carMake',
  car_model: 'carModel',
  car_transmission: 'carTransmission',
  car_fuel_type: 'carFuelType',
  car_body_type: 'carBodyType',
  car_drivetrain: 'carDrivetrain',
  car_color: 'carColor',
  car_insurance_group: 'carInsuranceGroup',
  property_sell_type: 'propertySellType',
  property_type: 'propertyType',
  property_rental_period: 'propertyRentalPeriod',
  property_number_of_bedrooms: 'propertyNumberOfBedrooms',
  job_salary_from: 'jobSalaryFromString',
  job_salary_to: 'jobSalaryToString',
  job_salary_unit: 'jobSalaryUnit',
  job_company_name: 'jobCompanyName',
  job_industry: 'jobIndustry',
  job_contract_type: 'jobContractType',
  job_time_type: 'jobTimeType',
} as const satisfies Record<SpecificKey, keyof SellItemState>

export type SpecificField = (typeof SPECIFIC_FIELDS)[SpecificKey]

export type SpecificValues = Partial<Pick<SellItemState, SpecificField>> & { carDistanceUnit?: 'm' }

function formValueOf(stored: unknown, kind: SpecificKind) {
  if (kind === 'flag') return typeof stored === 'boolean' ? stored : undefined
  if (kind === 'integer' || kind === 'decimal') return typeof stored === 'number' ? `${stored}` : undefined
  return typeof stored === 'string' && (kind === 'text' || kind.includes(stored)) ? stored : undefined
}

/** Writes a listing's specific data onto `target` as the form holds it. A value of the wrong kind is absent. */
export function cloneSpecificData<Target extends object>(
  { specific_data: stored }: Pick<Product, 'specific_data'>,
  target: Target,
): Target & SpecificValues {
  if (!stored) return target
  const values = ALL_SPECIFIC_KEYS.filter((key) => key !== 'car_age_type').map((key) => [
    SPECIFIC_FIELDS[key],
    formValueOf(stored[key], SPECIFIC_KEYS[key]),
  ])
  return Object.assign(target, Object.fromEntries(values), { carDistanceUnit: 'm' })
}
