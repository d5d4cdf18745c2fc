import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { type MessageKey, translate } from '../../i18n/translate'
import { Button } from '../../ui/buttons/Button'
import { CommentInput } from '../../ui/dialogs/CommentDialog'
import { DialogCard } from '../../ui/dialogs/DialogCard'

interface Props {
  mfKeyTitle: MessageKey
  mfKeyPlaceholder: MessageKey
  keptAs: string
  onCloseButtonPressed(): void
  onRemoveProductButtonPressed(remark: string): void
}

/** Asks the owner where a listing was sold, or why it is removed. The answer may stay empty. */
export function RemoveProductRemarkDialog(props: Props) {
  const [remark, setRemark] = useState('')
  return (
    <DialogCard
      kind="sheet"
      mfKeyTitle={props.mfKeyTitle}
      footer={
        <Button
          kind={remark ? 'primary' : 'secondary'}
          mfKey="verb.done"
          onPress={() => props.onRemoveProductButtonPressed(remark)}
        />
      }
      onClose={props.onCloseButtonPressed}
    >
      <CommentInput
        autoFocus
        aria-label={translate(props.mfKeyPlaceholder)}
        mfKeyPlaceholder={props.mfKeyPlaceholder}
        keptAs={props.keptAs}
        style={styles.input}
        onChangeText={setRemark}
      />
    </DialogCard>
  )
}

const styles = StyleSheet.create({ input: { height: 100 } })
