import { Component, createRef } from 'react'
import { type StyleProp, StyleSheet, type TextInput, View, type ViewStyle } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { MFText } from '../../i18n/MFText'
import { MFTextInput, type MFTextInputProps } from '../../i18n/MFTextInput'
import { translate } from '../../i18n/translate'
import { formStyles } from './formRows'

const UNDERLINE_ROOM = 20
/** Gives an empty last line its height. */
const ZERO_WIDTH_SPACE = '\u200B'

interface Props extends Omit<MFTextInputProps, 'ref'> {
  minHeight: number
  maxHeight?: number
  containerStyle?: StyleProp<ViewStyle>
  showAndroidUnderline?: boolean
}

interface State {
  text: string
}

/**
 * A multi-line input as high as its text or placeholder. An invisible copy of it gives the box its height and the
 * input fills the box; so it also shrinks again, which a browser's own measure of the content never does.
 */
export class AutoGrowingTextInput extends Component<Props, State> {
  override state: State = { text: this.props.defaultValue ?? '' }
  private readonly input = createRef<TextInput>()

  override componentDidUpdate(previous: Props) {
    const { defaultValue = '' } = this.props
    if (defaultValue !== (previous.defaultValue ?? '') && !this.state.text)
      this.setState({ text: defaultValue })
  }

  focus() {
    this.input.current?.focus()
  }

  blur() {
    this.input.current?.blur()
  }

  clear() {
    this.setState({ text: '' })
  }

  /** Puts a text into the input without reporting it as typed. */
  setNativeProps({ text }: State) {
    this.setState({ text })
  }

  private onChangeText = (text: string) => {
    this.setState({ text })
    this.props.onChangeText?.(text)
  }

  override render() {
    const {
      minHeight,
      maxHeight,
      containerStyle,
      showAndroidUnderline,
      defaultValue: _,
      style,
      ...inputProps
    } = this.props
    const text = inputProps.value ?? this.state.text
    const { placeholder, mfKeyPlaceholder, mfArgsPlaceholder } = inputProps
    const shown = text || placeholder || translate(mfKeyPlaceholder, mfArgsPlaceholder)
    const room = showAndroidUnderline && deviceInfo.isAndroid ? UNDERLINE_ROOM : 0
    const limits = { minHeight, maxHeight: Number.isFinite(maxHeight) ? Number(maxHeight) + room : undefined }
    const textStyle = [formStyles.bareInput, styles.text, style, room > 0 && { paddingVertical: room / 2 }]
    return (
      <View style={containerStyle}>
        <View style={[styles.box, limits, room > 0 && formStyles.underline]}>
          <MFText
            aria-hidden
            preformatted={shown + ZERO_WIDTH_SPACE}
            maxFontSizeMultiplier={inputProps.maxFontSizeMultiplier}
            style={[textStyle, styles.copy]}
          />
          <MFTextInput
            multiline
            {...inputProps}
            autoCorrect
            underlineColorAndroid="transparent"
            ref={this.input}
            value={text}
            onChangeText={this.onChangeText}
            style={[textStyle, StyleSheet.absoluteFill]}
          />
        </View>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  box: { overflow: 'hidden' },
  text: { fontSize: 17, textAlignVertical: 'top' },
  copy: { opacity: 0 },
})
