import { Component, useState } from 'react'
import { StyleSheet } from 'react-native'
import { MFTextInput, type MFTextInputProps } from '../../i18n/MFTextInput'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import { alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { Button } from '../buttons/Button'
import { UnsavedEntries } from '../forms/UnsavedEntries'
import { color, radius, space, typography } from '../theme'
import { DialogButtonRow, DialogCard, showSheet } from './DialogCard'
import { TolvaneDialog } from './TolvaneDialog'

interface Props {
  mfKeyTitle: MessageKey
  mfKeyPositive: MessageKey
  mfKeyNegative: MessageKey
  mfKeyTextInputPlaceholder?: MessageKey
  mfArgsTextInputPlaceholder?: MessageArgs
  mandatoryComment?: boolean
  /** Called at once; the other two when the sheet has left, so that they can show the next dialog. */
  onPressPositiveButton?(text: string): void
  onPressNegativeButton?(text: string): void
  onPressCloseButton?(): void
}

/** A sheet that asks for a few sentences. */
export class CommentDialog extends Component<Props> {
  static show = (props: Props) => showSheet({ renderDialog: () => <CommentDialog {...props} /> })

  private text = ''

  private onChangeText = (text: string) => {
    this.text = text
  }

  private onClose = async () => {
    await TolvaneDialog.dismiss()
    this.props.onPressCloseButton?.()
  }

  private onNegative = async () => {
    await TolvaneDialog.dismiss()
    this.props.onPressNegativeButton?.(this.text)
  }

  private onPositive = () => {
    if (this.props.mandatoryComment && this.text === '') {
      store.dispatch(alertAction.ok({ mfKeyContent: 'alert.comment_empty' }))
      return
    }
    void TolvaneDialog.dismiss()
    this.props.onPressPositiveButton?.(this.text)
  }

  override render() {
    const { props } = this
    return (
      <DialogCard kind="sheet" mfKeyTitle={props.mfKeyTitle} onClose={this.onClose}>
        <CommentInput
          aria-label={translate(props.mfKeyTitle)}
          mfKeyPlaceholder={props.mfKeyTextInputPlaceholder}
          mfArgsPlaceholder={props.mfArgsTextInputPlaceholder}
          onChangeText={this.onChangeText}
        />
        <DialogButtonRow>
          <Button kind="secondary" mfKey={props.mfKeyNegative} onPress={this.onNegative} />
          <Button mfKey={props.mfKeyPositive} onPress={this.onPositive} />
        </DialogButtonRow>
      </DialogCard>
    )
  }
}

/** The box of a dialog to write several lines in. */
export function CommentInput({ style, onChangeText, ...inputProps }: MFTextInputProps) {
  const [hasText, setHasText] = useState(false)
  return (
    <>
      <MFTextInput
        multiline
        placeholderTextColor={color.textMuted}
        {...inputProps}
        style={[styles.input, style]}
        onChangeText={(text) => {
          setHasText(text !== '')
          onChangeText?.(text)
        }}
      />
      {hasText && <UnsavedEntries />}
    </>
  )
}

const styles = StyleSheet.create({
  input: {
    ...typography.body,
    height: 176,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderRadius: radius.control,
    backgroundColor: '#F0F0F0',
    textAlignVertical: 'top',
    outlineColor: color.focus,
  },
})
