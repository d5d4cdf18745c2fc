import { Component, useState } from 'react'
import { StyleSheet } from 'react-native'
import { LONGEST_MESSAGE } from '../../../contract/deals/chats'
import { MFTextInput, type MFTextInputProps } from '../../i18n/MFTextInput'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import { alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { forgetText } from '../../store/storage/keptTexts'
import { Button } from '../buttons/Button'
import { KeptText } from '../forms/KeptText'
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
  keptAs: string
  /** Called at once; the other two when the sheet has left, so that they can show the next dialog. */
  onPressPositiveButton?(text: string): unknown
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

  private onPositive = async () => {
    if (this.props.mandatoryComment && this.text === '') {
      store.dispatch(alertAction.ok({ mfKeyContent: 'alert.comment_empty' }))
      return
    }
    void TolvaneDialog.dismiss()
    await this.props.onPressPositiveButton?.(this.text)
    store.dispatch(forgetText(this.props.keptAs))
  }

  override render() {
    const { props } = this
    return (
      <DialogCard
        kind="sheet"
        mfKeyTitle={props.mfKeyTitle}
        footer={
          <DialogButtonRow>
            <Button kind="secondary" mfKey={props.mfKeyNegative} onPress={this.onNegative} />
            <Button mfKey={props.mfKeyPositive} onPress={this.onPositive} />
          </DialogButtonRow>
        }
        onClose={this.onClose}
      >
        <CommentInput
          aria-label={translate(props.mfKeyTitle)}
          mfKeyPlaceholder={props.mfKeyTextInputPlaceholder}
          mfArgsPlaceholder={props.mfArgsTextInputPlaceholder}
          keptAs={props.keptAs}
          onChangeText={this.onChangeText}
        />
      </DialogCard>
    )
  }
}

interface CommentInputProps extends Omit<MFTextInputProps, 'value'> {
  /** A `textKey`. */
  keptAs: string
}

/** The box of a dialog to write several lines in. */
export function CommentInput({
  keptAs,
  defaultValue = '',
  style,
  onChangeText,
  ...inputProps
}: CommentInputProps) {
  const [text, setText] = useState(defaultValue)
  const change = (changed: string) => {
    setText(changed)
    onChangeText?.(changed)
  }
  return (
    <>
      <MFTextInput
        multiline
        maxLength={LONGEST_MESSAGE}
        placeholderTextColor={color.textMuted}
        {...inputProps}
        style={[styles.input, style]}
        value={text}
        onChangeText={change}
      />
      <KeptText keptAs={keptAs} text={text} blank={defaultValue} onFound={change} />
      {text !== defaultValue && <UnsavedEntries />}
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
