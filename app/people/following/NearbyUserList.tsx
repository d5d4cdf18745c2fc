import { FlatList, type FlatListProps, StyleSheet } from 'react-native'
import { createSelector } from 'reselect'
import type { UserWithProducts } from '../../data/records/fetchState'
import type { RootState } from '../../store/currentStore'
import { type FollowOrigin, NearbyUserRow } from './NearbyUserRow'

export const makeSelectNearbyUsersProps = () =>
  createSelector(
    (state: RootState) => state.commonUser.nearbyFetchState?.itemHeap,
    (heap) => ({ nearbyTolvaneUsers: heap?.toArray() ?? [] }),
  )

type Props = FollowOrigin & { data: readonly UserWithProducts[] } & Pick<
    FlatListProps<UserWithProducts>,
    'onEndReached' | 'ListHeaderComponent' | 'ListFooterComponent'
  >

/** People to follow, one under the other. */
export function NearbyUserList({
  etFollowActionAttributeVia,
  etFollowAttrVia,
  onEndReached,
  ...list
}: Props) {
  return (
    <FlatList
      {...list}
      keyExtractor={(item) => item.tolvaneUserTypedId}
      renderItem={({ item, index }) => (
        <NearbyUserRow
          {...item}
          etFollowActionAttributeVia={etFollowActionAttributeVia}
          etFollowAttrVia={etFollowAttrVia}
          isLastItem={index === list.data.length - 1}
        />
      )}
      windowSize={7}
      removeClippedSubviews={false}
      contentContainerStyle={styles.content}
      ListFooterComponentStyle={styles.content}
      // An empty list is always at its end, and would ask again each time that its first page fails.
      onEndReached={list.data.length > 0 ? onEndReached : undefined}
    />
  )
}

const styles = StyleSheet.create({ content: { flexGrow: 1 } })
