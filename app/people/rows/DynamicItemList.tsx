import { Fragment, type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { store } from '../../store/currentStore'

interface Slots {
  itemWidth: number
  itemMarginRight: number
  /** How many there are in all; `items` may hold fewer. */
  itemsLength: number
}

type SlotStyle = { width: number; height: number; marginRight?: number }

interface Props<Item> extends Slots {
  itemHeight: number
  items: readonly Item[]
  renderItem(item: Item, index: number, style: SlotStyle): ReactNode
  renderPlaceholder(remainingCount: number, style: SlotStyle): ReactNode
  style?: StyleProp<ViewStyle>
}

/** How many of the `given` items are drawn in this width, and how many the last slot stands for. */
export function fitItems(width: number, given: number, { itemWidth, itemMarginRight, itemsLength }: Slots) {
  const slots = Math.floor((width + itemMarginRight) / (itemWidth + itemMarginRight))
  if (itemsLength <= slots) return { shown: given, remaining: 0 }
  const shown = Math.min(given, Math.max(0, slots - 1))
  return { shown, remaining: itemsLength - shown }
}

/** As many items as fit on one line, and one slot for the rest. */
export function DynamicItemList<Item>(props: Props<Item>) {
  const { items, itemWidth, itemHeight, itemMarginRight } = props
  const [width, setWidth] = useState(store.getState().device.width)
  const { shown, remaining } = fitItems(width, items.length, props)
  const slot = { width: itemWidth, height: itemHeight }
  return (
    <View
      style={[styles.line, props.style]}
      onLayout={({ nativeEvent: { layout } }) => layout.width > 0 && setWidth(layout.width)}
    >
      {items.slice(0, shown).map((item, index) => (
        <Fragment key={index}>
          {props.renderItem(item, index, { ...slot, marginRight: itemMarginRight })}
        </Fragment>
      ))}
      {remaining > 0 && props.renderPlaceholder(remaining, slot)}
    </View>
  )
}

const styles = StyleSheet.create({ line: { flexDirection: 'row', pointerEvents: 'box-none' } })
