import type { ReactElement } from 'react'
import { FlatList, StyleSheet } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { GroupPicture } from '../../groups/GroupPicture'
import { MFText } from '../../i18n/MFText'
import { Avatar } from '../../people/Avatar'
import { shopNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity } from '../../store/entities/entitySelectors'
import { BottomButton } from '../../ui/buttons/BottomButton'
import type { PrimaryButtonProps } from '../../ui/buttons/PrimaryButton'
import { SelectionIcon } from '../../ui/forms/SelectionIcon'
import { Touchable } from '../../ui/Touchable'
import { color, lineBelow, listRow, typography } from '../../ui/theme'

const PICTURE = 40

export type PickedId = TypedId<'tolvane_user' | 'group'>

interface RowProps {
  typedId: PickedId
  isChecked: boolean
  onToggle(typedId: PickedId): void
}

const connector = connectTo((state, { typedId }: RowProps) => ({
  person: getEntity(state, 'tolvane_user', typedId),
  group: getEntity(state, 'group', typedId),
}))

const CheckableRow = connector(
  ({ typedId, person, group, isChecked, onToggle }: RowProps & ConnectedProps<typeof connector>) => (
    <Touchable
      hasText
      role="checkbox"
      aria-checked={isChecked}
      feedback="highlight"
      style={styles.row}
      onPress={() => onToggle(typedId)}
    >
      <SelectionIcon selected={isChecked} />
      {group ? <GroupPicture group={group} size={PICTURE} /> : <Avatar person={person} size={PICTURE} />}
      <MFText preformatted={group?.name ?? shopNameOf(person)} numberOfLines={2} style={styles.name} />
    </Touchable>
  ),
)

interface Props extends Pick<RowProps, 'onToggle'> {
  typedIds: readonly PickedId[]
  checked: readonly PickedId[]
  footer: ReactElement
  button: PrimaryButtonProps
  onEndReached(): void
}

/** People and groups to tick, above the button that hands the choice on. */
export function PickList({ typedIds, checked, footer, button, onToggle, onEndReached }: Props) {
  return (
    <>
      <FlatList
        data={typedIds}
        keyExtractor={(typedId) => typedId}
        renderItem={({ item }) => (
          <CheckableRow typedId={item} isChecked={checked.includes(item)} onToggle={onToggle} />
        )}
        contentContainerStyle={styles.growing}
        ListFooterComponent={footer}
        ListFooterComponentStyle={styles.growing}
        onEndReached={typedIds.length > 0 ? onEndReached : undefined}
      />
      <BottomButton {...button} />
    </>
  )
}

const styles = StyleSheet.create({
  growing: { flexGrow: 1 },
  row: { ...listRow, ...lineBelow, minHeight: 64 },
  name: { ...typography.body, flex: 1, color: color.heading },
})
