import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { FetchState } from '../../data/records/fetchState'
import { Button } from '../../ui/buttons/Button'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { SkeletonRows } from '../../ui/states/Skeleton'

interface Props {
  /** Absent until the first page is asked for. */
  list: FetchState | null | undefined
  isEmpty: boolean
  onRetry(): void
  /** What a list without anybody shows. */
  children: ReactNode
}

/** Stands below the rows of a paged list of people, or in their place. After a failure it offers to try again. */
export function ListEnd({ list, isEmpty, onRetry, children }: Props) {
  const isFetching = !list || list.isFetching
  if (isEmpty && isFetching) return <SkeletonRows count={5} />
  if (isEmpty) return list?.endReached ? children : <FailedState onRetry={onRetry} />
  if (list?.endReached) return null
  return (
    <View style={styles.band}>
      {isFetching ? (
        <LoadingIndicator />
      ) : (
        <Button kind="text" mfKey="interface.try_again" onPress={onRetry} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  // A list asks for more whenever its length changes, so after a failure the band must stay as high as it was.
  band: { height: 65, alignItems: 'center', justifyContent: 'center' },
})
