import type { Product } from '../../../contract/listings/listingRecords'
import {
  ALL_SPECIFIC_KEYS,
  SPECIFIC_KEYS,
  type SpecificKind,
} from '../../../contract/listings/listingVocabularies'
import type { SpecificValues } from './sellItem'

export type Specifics = Partial<SpecificValues> & { carDistanceUnit?: 'm' }

function formValueOf(stored: unknown, kind: SpecificKind) {
  if (kind === 'flag') return typeof stored === 'boolean' ? stored : undefined
  if (kind === 'integer' || kind === 'decimal') return typeof stored === 'number' ? `${stored}` : undefined
  return typeof stored === 'string' && (kind === 'text' || kind.includes(stored)) ? stored : undefined
}

/** Writes a listing's specific data onto `target` as the form holds it. A value of the wrong kind is absent. */
export function cloneSpecificData<Target extends object>(
  { specific_data: stored }: Pick<Product, 'specific_data'>,
  target: Target,
): Target & Specifics {
  if (!stored) return target
  const values = ALL_SPECIFIC_KEYS.filter((key) => key !== 'car_age_type').map((key) => [
    key,
    formValueOf(stored[key], SPECIFIC_KEYS[key]),
  ])
  return Object.assign(target, Object.fromEntries(values), { carDistanceUnit: 'm' })
}
