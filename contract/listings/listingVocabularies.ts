import { type MaybeId, sameIds } from '../values'
import { CATEGORY_IDS, KEY_STARTS, type SpecialCategory } from './listingRecords'

// The words that the listings of cars, property and jobs may hold, in the order in which a form offers them.

// biome-ignore format: a long list of short words
export const CAR_MAKE_LIST = [
  'abarth', 'ac', 'aixam', 'alfa_romeo', 'alvis', 'ariel', 'aro', 'aston_martin', 'audi', 'austin', 'bac',
  'beauford', 'bentley', 'boxx', 'bmw', 'bugatti', 'buick', 'cadillac', 'california', 'caterham', 'chesil',
  'chevrolet', 'chrysler', 'citroen', 'corvette', 'custom_vehicle', 'dacia', 'daewoo', 'daf', 'daihatsu',
  'daimler', 'dax', 'delorean', 'dodge', 'ds', 'evolve', 'ferrari', 'fiat', 'ford', 'ford_dutton', 'gbs',
  'genuine', 'gmc', 'great_wall', 'grinnall', 'holden', 'honda', 'hummer', 'hyundai', 'infiniti', 'isuzu',
  'jaguar', 'jeep', 'jensen', 'kawasaki', 'kia', 'koenigsegg', 'lamborghini', 'lancia', 'land_rover',
  'lexus', 'lincoln', 'locust', 'london_taxis_international', 'lotus', 'mahindra', 'maserati', 'maybach',
  'mazda', 'mclaren', 'mercedes_benz', 'mercury', 'messerschmitt', 'mev', 'mg', 'microcar', 'mini',
  'mitsubishi', 'mitsuoka', 'mk', 'morgan', 'morris', 'nissan', 'noble', 'opel', 'panther', 'perodua',
  'peugeot', 'piaggio', 'pilgrim', 'pontiac', 'porsche', 'proton', 'reliant', 'renault', 'reva',
  'robin_hood', 'rolls_royce', 'rover', 'royale', 'saab', 'saturn', 'seat', 'skoda', 'smart', 'ssangyong',
  'standard', 'subaru', 'suzuki', 'tesla', 'tiger', 'toyota', 'triumph', 'tvr', 'vauxhall', 'vespa',
  'volkswagen', 'volvo', 'westfield', 'willys_knight', 'yamaha', 'zenos', 'other',
] as const

export const CAR_FUEL_TYPES = [
  'bi_fuel',
  'diesel',
  'electric',
  'hybrid',
  'petrol',
  'petrol_ethanol',
  'unlisted',
] as const
export const CAR_TRANSMISSION_TYPES = ['auto', 'semi_auto', 'dct', 'manual', 'unlisted'] as const
export const CAR_BODY_TYPES = [
  'convertible',
  'coupe',
  'wagon',
  'hatchback',
  'mpv',
  'other',
  'pickup',
  'suv',
  'sedan',
  'unlisted',
] as const
export const CAR_DRIVETRAIN = ['four_wheel', 'front_wheel'] as const
export const CAR_COLOR = ['black', 'blue', 'green', 'red', 'silver'] as const
export const CAR_INSURANCE_GROUP: readonly string[] = Array.from({ length: 50 }, (_, index) => `${index + 1}`)

export const PROPERTY_SELL_TYPES = ['sale', 'rental'] as const
export const PROPERTY_TYPES = [
  'detached',
  'semi_detached',
  'terraced',
  'flats',
  'farms_land',
  'bungalow',
  'park_home',
] as const
export const PROPERTY_RENTAL_PERIODS = ['weekly', 'daily', 'monthly'] as const
export const PROPERTY_NUMBER_OF_BEDROOMS = [
  'studio',
  '1',
  '2',
  '3',
  '4',
  '5',
  '6',
  '7',
  '8',
  '9',
  'over10',
] as const

// biome-ignore format: a long list of short words
export const JOB_INDUSTRY_TYPES = [
  'accounting', 'admin', 'voluntary', 'consultancy', 'design', 'customer_services', 'domestic', 'energy',
  'engineering', 'graduate', 'healthcare', 'hospitality', 'human_resources', 'information_technology',
  'legal', 'logistics', 'maintenance', 'manufacturing', 'marketing', 'property', 'retail', 'sales',
  'quality_assurance', 'social_work', 'education', 'trading', 'travel', 'other',
] as const

export const JOB_SALARY_UNITS = ['hourly', 'daily', 'weekly', 'monthly', 'annually'] as const
export const JOB_CONTRACT_TYPES = [
  'permanent',
  'contract',
  'temporary',
  'apprenticeship',
  'internship',
  'volunteer',
  'commission',
] as const
export const JOB_TIME_TYPES = ['full_time', 'part_time'] as const

/** What a key of `specific_data` holds: a kind of value, or one of a list of words. */
export type SpecificKind = 'flag' | 'text' | 'integer' | 'decimal' | readonly string[]

/** Every key of `specific_data`. It begins with the name of its category. */
export const SPECIFIC_KEYS = {
  car_selling_car: 'flag',
  car_year: 'integer',
  /** In metres. */
  car_distance: 'decimal',
  car_engine_size: 'decimal',
  car_fuel_consumption: 'decimal',
  car_acceleration: 'decimal',
  car_doors: 'integer',
  car_seats: 'integer',
  car_co2_emissions: 'decimal',
  car_annual_tax: 'decimal',
  car_age_type: 'text',
  car_make: CAR_MAKE_LIST,
  car_model: 'text',
  car_transmission: CAR_TRANSMISSION_TYPES,
  car_fuel_type: CAR_FUEL_TYPES,
  car_body_type: CAR_BODY_TYPES,
  car_drivetrain: CAR_DRIVETRAIN,
  car_color: CAR_COLOR,
  car_insurance_group: CAR_INSURANCE_GROUP,
  property_sell_type: PROPERTY_SELL_TYPES,
  property_type: PROPERTY_TYPES,
  property_rental_period: PROPERTY_RENTAL_PERIODS,
  property_number_of_bedrooms: PROPERTY_NUMBER_OF_BEDROOMS,
  job_salary_from: 'decimal',
  job_salary_to: 'decimal',
  job_salary_unit: JOB_SALARY_UNITS,
  job_company_name: 'text',
  job_industry: JOB_INDUSTRY_TYPES,
  job_contract_type: JOB_CONTRACT_TYPES,
  job_time_type: JOB_TIME_TYPES,
} as const satisfies Record<string, SpecificKind>

export type SpecificKey = keyof typeof SPECIFIC_KEYS

export const ALL_SPECIFIC_KEYS = Object.keys(SPECIFIC_KEYS) as SpecificKey[]

const SPECIAL_CATEGORIES = Object.keys(CATEGORY_IDS) as SpecialCategory[]

export const specialCategoryOf = (categoryId: MaybeId) =>
  SPECIAL_CATEGORIES.find((name) => sameIds(CATEGORY_IDS[name], categoryId))

/** The keys that a listing of a category has. The cars' category asks nothing about a scooter or a spare part. */
export function specificKeysOf(categoryId: string, isSellingCar: boolean): SpecificKey[] {
  if (categoryId === CATEGORY_IDS.cars && !isSellingCar) return ['car_selling_car']
  const category = specialCategoryOf(categoryId)
  return ALL_SPECIFIC_KEYS.filter((key) => category && key.startsWith(KEY_STARTS[category]))
}
