import { useImperativeHandle, useRef } from 'react'
import { FlatList, View } from 'react-native'
import type { BottomUpListProps } from './bottomUpList'

const KEEP_PLACE = { minIndexForVisible: 0, autoscrollToTopThreshold: 40 }

export function BottomUpList<Item extends { id: string }>(props: BottomUpListProps<Item>) {
  const { items, renderItem, top, onOldestReached, label, ref } = props
  const list = useRef<FlatList<Item>>(null)
  useImperativeHandle(ref, () => ({ scrollToNewest: () => list.current?.scrollToOffset({ offset: 0 }) }), [])
  return (
    <FlatList
      inverted
      ref={list}
      aria-label={label}
      data={items}
      // An inverted list turns the order inside its cells about, too.
      renderItem={({ item, index }) => <View>{renderItem(item, index)}</View>}
      ListFooterComponent={top}
      initialNumToRender={20}
      windowSize={5}
      maintainVisibleContentPosition={KEEP_PLACE}
      keyboardShouldPersistTaps="handled"
      onEndReached={onOldestReached}
      onEndReachedThreshold={1}
    />
  )
}
