import { createRef, PureComponent } from 'react'
import { StyleSheet, type TextInputKeyPressEvent, View } from 'react-native'
import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { LONGEST_MESSAGE } from '../../../contract/deals/chats'
import type { MaybeTypedId } from '../../../contract/values'
import { focusOnComputer, isSendKey } from '../../../device/input/mouseAndKeys'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { type MessageKey, translate } from '../../i18n/translate'
import iconCamera from '../../img/generated/ic_chat_camera.png'
import iconSend from '../../img/generated/ic_chat_send.png'
import { IconButton } from '../../ui/buttons/IconButton'
import { chatPageGeneralFontSize } from '../../ui/chatFontSize'
import { AutoGrowingTextInput } from '../../ui/forms/AutoGrowingTextInput'
import { KeptText } from '../../ui/forms/KeptText'
import { Touchable } from '../../ui/Touchable'
import { color, space } from '../../ui/theme'

interface Props {
  chatTypedId: MaybeTypedId<ChatRecordType>
  tempChatTypedId: MaybeTypedId<ChatRecordType>
  mfKeyPlaceholder?: MessageKey
  /** Nothing can be written while this is given; it runs at a tap on the bar. */
  onLockedPress?(): void
  onSendPress(): void
  onCameraPress(): void
}

/** Where a message is written. The text lives here alone. */
export class InputBar extends PureComponent<Props, { written: string }> {
  override state = { written: '' }
  private readonly input = createRef<AutoGrowingTextInput>()

  override componentDidMount() {
    void runAfterInteractions(() => this.props.onLockedPress || focusOnComputer(this.input.current))
  }

  get text() {
    return this.state.written.trim()
  }

  clear() {
    this.input.current?.clear()
    this.onChangeText('')
  }

  /** Puts a text into the box, unless something new has been begun. */
  putBack = (text: string) => {
    if (this.state.written) return
    this.input.current?.setNativeProps({ text })
    this.onChangeText(text)
  }

  private onChangeText = (written: string) => this.setState({ written })

  private onSendPress = () => {
    // A browser gives the focus to the button, which would close the keyboard between two messages.
    this.input.current?.focus()
    this.props.onSendPress()
  }

  private onKeyPress = (press: TextInputKeyPressEvent) => {
    if (!isSendKey(press.nativeEvent)) return
    press.preventDefault()
    if (this.text) this.onSendPress()
  }

  override render() {
    const {
      chatTypedId,
      tempChatTypedId,
      mfKeyPlaceholder = 'page.group_chat.label.type_a_message',
      onLockedPress,
      onCameraPress,
    } = this.props
    const isLocked = onLockedPress !== undefined
    return (
      <View testID="input-bar" style={styles.bar}>
        <IconButton
          source={iconCamera}
          mfKeyLabel="interface.chat.send_picture"
          disabled={isLocked}
          onPress={onCameraPress}
        />
        <AutoGrowingTextInput
          maxLength={LONGEST_MESSAGE}
          ref={this.input}
          minHeight={28}
          maxHeight={97}
          maxFontSizeMultiplier={1.3}
          readOnly={isLocked}
          aria-label={translate('page.group_chat.label.type_a_message')}
          mfKeyPlaceholder={mfKeyPlaceholder}
          placeholderTextColor={color.textMuted}
          containerStyle={styles.box}
          style={[styles.text, { fontSize: chatPageGeneralFontSize() }]}
          onChangeText={this.onChangeText}
          onKeyPress={this.onKeyPress}
        />
        <KeptText
          keptAs={chatTypedId ?? tempChatTypedId}
          formerly={tempChatTypedId}
          text={this.state.written}
          onFound={this.putBack}
        />
        <IconButton
          source={iconSend}
          mfKeyLabel="verb.send"
          disabled={isLocked || !this.text}
          onPress={this.onSendPress}
        />
        {isLocked && (
          <Touchable
            mfKeyLabel={mfKeyPlaceholder}
            feedback="none"
            style={StyleSheet.absoluteFill}
            onPress={onLockedPress}
          />
        )}
      </View>
    )
  }
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: space.xs,
    paddingHorizontal: space.xs,
    paddingVertical: 6,
  },
  box: {
    flex: 1,
    marginVertical: 2,
    paddingHorizontal: 14,
    paddingVertical: 6,
    borderRadius: 20,
    backgroundColor: color.placeholder,
  },
  text: { lineHeight: 24, paddingTop: 2, paddingBottom: 2, color: color.heading },
})
