import { FlatList, StyleSheet } from 'react-native'
import { type MessageKey, type MessageRef, translate } from '../../i18n/translate'
import type { ScreenProps } from '../../navigation/screenProps'
import { OptionTickRow, type TickType } from '../forms/OptionTickRow'
import { color } from '../theme'
import { Page } from './Page'

export interface PickerItem {
  key: string
}

declare module '../../navigation/routes' {
  interface RouteParams {
    PickerViewPage: {
      mfKeyTitle: MessageKey
      items: readonly PickerItem[]
      selectedKey?: string | null
      tickType?: TickType
      getMFPropsForItem(row: { item: PickerItem }): MessageRef
      /** The page closes by itself afterwards. */
      onItemPress?(row: { item: PickerItem }): void
    }
  }
}

/** A list to choose one item from. */
export function PickerViewPage(props: ScreenProps<'PickerViewPage'>) {
  const { mfKeyTitle, items, selectedKey, tickType } = props
  const choose = (item: PickerItem) => {
    props.onItemPress?.({ item })
    props.navigationAction.pop()
  }
  return (
    <Page mfKeyTitle={mfKeyTitle} style={styles.ground}>
      <FlatList
        role="radiogroup"
        aria-label={translate(mfKeyTitle)}
        data={items}
        initialNumToRender={20}
        keyExtractor={(_item, index) => String(index)}
        renderItem={({ item }) => (
          <OptionTickRow
            {...props.getMFPropsForItem({ item })}
            option={item}
            selected={item.key === selectedKey}
            tickType={tickType}
            onPress={choose}
          />
        )}
      />
    </Page>
  )
}

const styles = StyleSheet.create({ ground: { backgroundColor: color.ground } })
