import { useImperativeHandle, useRef } from 'react'
import { FlatList } from 'react-native'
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
      renderItem={({ item, index }) => renderItem(item, index)}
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
