import { useState } from 'react'
import { StyleSheet } from 'react-native'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { SwitchRow } from '../../ui/forms/SwitchRow'
import { TextInputRow } from '../../ui/forms/TextInputRow'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { Separator } from '../../ui/Separator'
import { color, space } from '../../ui/theme'
import { sellItemAction } from '../item/sellItemAction'

const connector = connectTo(
  ({ sellItem }) => ({
    isEverGreen: sellItem.inventoryState === 'ever_green',
    inventoryString: sellItem.inventoryString,
  }),
  { sellItemAction },
)

function SelectInventory(props: ConnectedProps<typeof connector> & ScreenProps<'SelectInventoryPage'>) {
  const [inventory, setInventory] = useState({
    isEverGreen: props.isEverGreen,
    inventoryString: props.inventoryString,
  })

  function onType(inventoryString: string) {
    if (/^([1-9]\d{0,3})?$/.test(inventoryString)) setInventory({ isEverGreen: false, inventoryString })
  }

  function onDone() {
    props.sellItemAction.updateInventory(inventory)
    props.navigationAction.pop()
  }

  return (
    <Page
      mfKeyTitle="page.sell_item.label.inventory"
      right={<NavBarTextButton mfKey="verb.done" tintColor={color.brandText} onPress={onDone} />}
      style={styles.rows}
    >
      <TextInputRow
        textInputType="number"
        mfKeyLabel="page.sell_item.inventory.quantity"
        optional={false}
        numberInputOptions={{ withSections: true }}
        maxLength={5}
        value={inventory.inventoryString}
        editable={!inventory.isEverGreen}
        style={[styles.row, inventory.isEverGreen && styles.faint]}
        onChangeText={onType}
      />
      <Separator />
      <SwitchRow
        mfKey="page.sell_item.inventory.make_permanent"
        checked={inventory.isEverGreen}
        style={styles.row}
        onCheck={(isEverGreen) => setInventory({ isEverGreen, inventoryString: '' })}
      />
      <Separator />
    </Page>
  )
}

/** A listing's stock: a quantity, or always to be had. Nothing counts before Done. */
export const SelectInventoryPage = connector(SelectInventory)

const styles = StyleSheet.create({
  rows: { paddingLeft: space.l },
  row: { minHeight: 56, paddingRight: space.l },
  faint: { opacity: 0.4 },
})
