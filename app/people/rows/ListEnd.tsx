import type { ReactNode } from 'react'
import type { FetchState } from '../../data/records/fetchState'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'

interface Props {
  /** Absent until the first page is asked for. */
  list: FetchState | null | undefined
  isEmpty: boolean
  onRetry(): void
  /** What a list without anybody shows. */
  children: ReactNode
}

/** Stands below the rows of a paged list of people, or in their place. A page that fails leaves no end. */
export function ListEnd({ list, isEmpty, onRetry, children }: Props) {
  if (!list || list.isFetching) return <SkeletonRows count={isEmpty ? 5 : 1} />
  if (!isEmpty) return null
  return list.endReached ? children : <FailedState onRetry={onRetry} />
}
