import { useImperativeHandle, useRef } from 'react'
import { FlatList, PixelRatio, View } from 'react-native'
import type { BottomUpListProps } from './bottomUpList'

/** Nearer to the bottom than this, a reader follows what arrives. */
const FOLLOWING = 200
const KEEP_PLACE = {
  minIndexForVisible: 0,
  // Android compares it with the screen's own pixels.
  autoscrollToTopThreshold: PixelRatio.getPixelSizeForLayoutSize(FOLLOWING),
}

export function BottomUpList<Item extends { id: string }>(props: BottomUpListProps<Item>) {
  const { items, renderItem, top, onOldestReached, onScroll, label, ref } = props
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
      onScroll={({ nativeEvent }) => onScroll(nativeEvent.contentOffset.y <= FOLLOWING)}
      onEndReached={onOldestReached}
      onEndReachedThreshold={1}
    />
  )
}
