import { Component, createRef } from 'react'
import {
  Platform,
  Pressable,
  type StyleProp,
  StyleSheet,
  type TextInput,
  View,
  type ViewStyle,
} from 'react-native'
import { MFText } from '../../i18n/MFText'
import { MFTextInput } from '../../i18n/MFTextInput'
import { type MessageKey, translate } from '../../i18n/translate'
import clearIcon from '../../img/generated/icon_search_bar_clear.png'
import searchIcon from '../../img/generated/search_icon_light_gray.png'
import { IconButton } from '../buttons/IconButton'
import { FittingText } from '../FittingText'
import { Icon } from '../pictures/Icon'
import { color, radius } from '../theme'
import { formStyles } from './formRows'

interface Props {
  /** Stands in the middle while the bar is empty and at rest. */
  mfKeyPlaceholder: MessageKey
  mfKeyTextInputPlaceholder?: MessageKey
  defaultValue?: string | null
  /** For a caller that keeps the text itself. */
  value?: string
  maxLength?: number
  editable?: boolean
  onChangeText?: (text: string) => void
  /** Runs in place of leaving the field. */
  onSubmit?: () => void
  style?: StyleProp<ViewStyle>
}

interface State {
  text: string
  isFocused: boolean
}

export class SearchBar extends Component<Props, State> {
  override state: State = { text: this.props.defaultValue ?? '', isFocused: false }
  private readonly input = createRef<TextInput>()

  private get text() {
    return this.props.value ?? this.state.text
  }

  focus = () => this.input.current?.focus()

  blur = () => this.input.current?.blur()

  private onChangeText = (text: string) => {
    this.setState({ text })
    this.props.onChangeText?.(text)
  }

  private onClear = () => {
    this.onChangeText('')
    // In a browser the button took the focus, and is about to vanish with it.
    if (Platform.OS === 'web') this.focus()
  }

  private renderField() {
    const { mfKeyPlaceholder, mfKeyTextInputPlaceholder, editable = true, maxLength, onSubmit } = this.props
    const { text } = this
    return (
      <>
        <Icon source={searchIcon} />
        <View style={styles.room}>
          {/* The field's own placeholder would be cut where a "Cancel" leaves it little room. */}
          {text === '' && mfKeyTextInputPlaceholder && (
            <View aria-hidden style={[styles.layer, styles.untouched]}>
              <FittingText
                {...FITTING}
                mfKey={mfKeyTextInputPlaceholder}
                mfKeyShort="verb.search"
                fontSize={FONT_SIZE}
                smallestFontSize={14}
                style={styles.hint}
              />
            </View>
          )}
          <MFTextInput
            ref={this.input}
            role="searchbox"
            aria-label={translate(mfKeyPlaceholder)}
            testID={mfKeyPlaceholder}
            {...FITTING}
            style={[formStyles.bareInput, styles.input]}
            enterKeyHint="search"
            underlineColorAndroid="transparent"
            readOnly={!editable}
            value={text}
            onChangeText={this.onChangeText}
            onFocus={() => this.setState({ isFocused: true })}
            onBlur={() => this.setState({ isFocused: false })}
            maxLength={maxLength}
            blurOnSubmit={false}
            onSubmitEditing={onSubmit ?? this.blur}
          />
        </View>
        {text !== '' && (
          <IconButton
            source={clearIcon}
            mfKeyLabel="interface.clear_text"
            feedback="fade"
            hitSlop={4}
            disabled={!editable}
            style={styles.clear}
            onPress={this.onClear}
          />
        )}
      </>
    )
  }

  override render() {
    const { mfKeyPlaceholder, style } = this.props
    const { isFocused } = this.state
    const isAtRest = this.text === '' && !isFocused
    return (
      <Pressable
        accessible={false}
        tabIndex={-1}
        style={[style, styles.bar, isFocused && styles.focused]}
        onPress={this.focus}
      >
        <View style={[styles.layer, styles.field, isAtRest && styles.invisible]}>{this.renderField()}</View>
        {isAtRest && (
          <View aria-hidden style={[styles.layer, styles.untouched, styles.centred]}>
            <Icon source={searchIcon} />
            <MFText
              {...FITTING}
              mfKey={mfKeyPlaceholder}
              numberOfLines={1}
              style={[styles.hint, styles.atRest]}
            />
          </View>
        )}
      </Pressable>
    )
  }
}

const HEIGHT = 36
/** An iPhone's browser zooms in on a field with smaller type. */
const FONT_SIZE = 16
/** Larger type would be cut at the bar's edges. */
const FITTING = { maxFontSizeMultiplier: 1.4 }

const styles = StyleSheet.create({
  bar: {
    height: HEIGHT,
    borderWidth: 1,
    borderColor: '#D1D1D1',
    borderRadius: radius.control,
    backgroundColor: color.surface,
  },
  focused: { borderColor: color.textMuted },
  layer: { position: 'absolute', inset: 0, flexDirection: 'row', alignItems: 'center', gap: 5 },
  field: { paddingLeft: 5 },
  invisible: { opacity: 0 },
  room: { flex: 1 },
  input: { height: HEIGHT, fontSize: FONT_SIZE, color: 'black' },
  clear: { width: HEIGHT, height: HEIGHT },
  untouched: { pointerEvents: 'none' },
  centred: { justifyContent: 'center', paddingHorizontal: 5 },
  hint: { color: color.iconMuted },
  atRest: { flexShrink: 1, fontSize: FONT_SIZE },
})
