import type { ReactElement } from 'react'
import { FlatList, ScrollView, StyleSheet } from 'react-native'
import { FailedState } from '../../ui/states/FailedState'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { RetryRow } from '../../ui/states/RetryRow'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { space } from '../../ui/theme'
import type { Group, GroupFetchState } from '../state/group'
import { GroupCard } from './GroupCard'

interface Props {
  groups: readonly Group[]
  fetchState: GroupFetchState
  etAttrFrom?: string
  header?: ReactElement
  /** What stands in place of a list without groups. */
  children: ReactElement
  onNextPage(): void
}

/** A paged list of groups in its four states. */
export function GroupCardList({ groups, fetchState, etAttrFrom, header, children, onNextPage }: Props) {
  const { didFail, endReached } = fetchState
  if (groups.length === 0)
    return (
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        {didFail ? <FailedState onRetry={onNextPage} /> : endReached ? children : <SkeletonRows />}
      </ScrollView>
    )
  const progress = didFail ? (
    <RetryRow mfKey="interface.failed.title" onRetry={onNextPage} />
  ) : (
    <LoadingIndicator style={styles.spinner} />
  )
  return (
    <FlatList
      data={groups}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <GroupCard group={item} etAttrFrom={etAttrFrom} />}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.content}
      ListHeaderComponent={header}
      ListFooterComponent={endReached ? null : progress}
      onEndReached={didFail || endReached ? undefined : () => onNextPage()}
    />
  )
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingVertical: space.m },
  spinner: { margin: space.l },
})
