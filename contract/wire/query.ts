import type { RecordType } from '../records'

/** Names a field, or one of `_id`, `_created_at` and `_updated_at`. */
export interface KeyPath {
  $type: 'keypath'
  $val: string
}

export const COMPARISONS = ['eq', 'neq', 'gt', 'gte', 'lt', 'lte'] as const
export type Comparison = (typeof COMPARISONS)[number]
/** A reference may have its id in either form. */
export type Comparable =
  string | number | boolean | null | Date | { readonly $type: 'ref'; readonly id: string }

export type Predicate = [Comparison, KeyPath, Comparable] | ['and' | 'or', ...Predicate[]]

export interface Query<Type extends RecordType = RecordType> {
  record_type: Type
  predicate?: Predicate
  sort?: [KeyPath, 'asc' | 'desc'][]
  /** The keys are the reference fields whose records come along in `$transient`. */
  include?: Record<string, KeyPath>
  offset?: number
  limit?: number
}

export const DATABASES = ['publicDB', 'privateDB'] as const
export type Database = (typeof DATABASES)[number]

export const keyPath = (name: string): KeyPath => ({ $type: 'keypath', $val: name })
