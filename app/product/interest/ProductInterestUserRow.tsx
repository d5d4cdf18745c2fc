import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity, getProductTypedIdToMessagedBuyerTypedIds } from '../../store/entities/entitySelectors'
import { Button } from '../../ui/buttons/Button'
import { Touchable } from '../../ui/Touchable'
import { color, listRow, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { PersonLine } from '../PersonLine'

interface OwnProps {
  productTypedId: TypedId<'product'>
  tolvaneUserTypedId: TypedId<'tolvane_user'>
  /** This person's chat is being prepared. */
  isLoading: boolean
  disabled: boolean
  onPressStartChat(tolvaneUserTypedId: TypedId<'tolvane_user'>): void
  onPressUser(tolvaneUserTypedId: TypedId<'tolvane_user'>): void
}

const connector = connectTo((state, { productTypedId, tolvaneUserTypedId }: OwnProps) => ({
  tolvaneUser: getEntity(state, 'tolvane_user', tolvaneUserTypedId),
  messaged: getProductTypedIdToMessagedBuyerTypedIds(state, productTypedId).includes(tolvaneUserTypedId),
}))

function Row({
  tolvaneUserTypedId,
  tolvaneUser,
  messaged,
  ...row
}: OwnProps & ConnectedProps<typeof connector>) {
  return (
    <View style={styles.row}>
      <Touchable hasText style={styles.person} onPress={() => row.onPressUser(tolvaneUserTypedId)}>
        <PersonLine user={tolvaneUser} />
      </Touchable>
      <Button
        kind={messaged ? 'secondary' : 'primary'}
        mfKey={`page.product_interest.button.${messaged ? 'messaged' : 'start_chat'}`}
        isLoading={row.isLoading && !messaged}
        style={styles.button}
        textStyle={styles.buttonText}
        onPress={() => row.disabled || row.onPressStartChat(tolvaneUserTypedId)}
      />
    </View>
  )
}

export const ProductInterestUserRow = connector(Row)

const styles = StyleSheet.create({
  row: { ...listRow, paddingVertical: 0, borderTopWidth: 1, borderColor: color.hairline },
  person: { flex: 1 },
  button: { minHeight: TOUCH_TARGET - space.xs, minWidth: 108, paddingHorizontal: space.m },
  buttonText: { fontSize: typography.small.fontSize },
})
