import { Component } from 'react'
import {
  PixelRatio,
  Pressable,
  type ScrollView,
  type StyleProp,
  StyleSheet,
  type TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { Keyboard } from '../../../device/screen/keyboard'
import { MFText } from '../../i18n/MFText'
import { MFTextInput, type MFTextInputProps } from '../../i18n/MFTextInput'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import chevronDown from '../../img/generated/icon_chevron_down.png'
import { Icon } from '../pictures/Icon'
import { measureTop } from '../scrolling/measureTop'
import { Touchable } from '../Touchable'
import { color, space } from '../theme'
import { AutoGrowingTextInput } from './AutoGrowingTextInput'
import { type FormFieldProps, formStyles, optionalSuffix, ValidationMark } from './formRows'
import { PriceTextInput } from './PriceTextInput'
import { groupTypedNumber, type TypedPrice } from './typedNumbers'

interface Props
  extends FormFieldProps,
    Pick<TextInputProps, 'defaultValue' | 'editable' | 'maxLength' | 'returnKeyType' | 'onChangeText'> {
  textInputType: 'singleline' | 'multiline' | 'price' | 'number'
  mfKeyLabel: MessageKey
  mfArgsLabel?: MessageArgs
  /** The text as the caller holds it. It decides the labels; only a number input is driven by it. */
  value?: string
  /** Counts as a value for the optional mark. */
  mfKeyValue?: MessageKey
  mfKeyUnit?: MessageKey
  /** The least height of a multi-line input. */
  minHeight?: number
  numberInputOptions?: { withSections?: boolean; decimal?: number }
  onChangePrice?: (typed: TypedPrice) => void
  onSubmitEditing?: () => void
  onFocus?: () => void
  onEndEditing?: () => void

  /** False gives Android its own look: an underline and a label that floats above the text. */
  alwaysUseIOSStyle?: boolean
  /** The label stands at the left for good. False makes it the placeholder. */
  showPlaceholderAsLeftLabel?: boolean
  /** Shows `preformattedLeftLabel` while the row is focused or filled. */
  showLeftLabel?: boolean
  preformattedLeftLabel?: string
  hidePlaceholderWhenFocused?: boolean
  onLabelPress?: () => void

  /** The scroll view around the row, which brings the row into view when the keyboard opens. */
  scrollViewRef?: ScrollView | null
  scrollViewHeight?: number
  scrollViewContentHeight?: number
  adjustContentOffsetToShowMyselfWhenFocused?: boolean
  adjustContentOffsetDelay?: number

  onTextInputRef?: (input: TextInput | null) => void
  onContainerRef?: (container: View | null) => void
  style?: StyleProp<ViewStyle>
}

interface State {
  isFocused: boolean
}

const LABEL_HIT_SLOP = { top: 10, bottom: 10, left: 10 }

const FLOATING_FONT_SIZE = 12

/** An enlarged floating label needs more room above the text. */
const androidSize = () => ({
  paddingTop: space.m + FLOATING_FONT_SIZE * Math.max(0, PixelRatio.getFontScale() - 1),
  paddingBottom: space.xs,
})

/** A labelled text field of a form. */
export class TextInputRow extends Component<Props, State> {
  static defaultProps = {
    editable: true,
    alwaysUseIOSStyle: true,
    showPlaceholderAsLeftLabel: true,
    adjustContentOffsetToShowMyselfWhenFocused: true,
    adjustContentOffsetDelay: 200,
  }

  override state: State = { isFocused: false }
  private input: TextInput | null = null
  private container: View | null = null
  private scrollTimer?: ReturnType<typeof setTimeout>
  private keyboardSubscription?: { remove(): void }

  override componentDidMount() {
    this.keyboardSubscription = Keyboard.addListener('keyboardDidShow', () => {
      clearTimeout(this.scrollTimer)
      this.scrollTimer = setTimeout(this.scrollIntoView, this.props.adjustContentOffsetDelay)
    })
  }

  override componentWillUnmount() {
    this.keyboardSubscription?.remove()
    clearTimeout(this.scrollTimer)
  }

  private scrollIntoView = () => {
    const {
      scrollViewRef,
      scrollViewHeight = 0,
      scrollViewContentHeight = Number.POSITIVE_INFINITY,
    } = this.props
    if (!this.props.adjustContentOffsetToShowMyselfWhenFocused || !scrollViewRef || !this.state.isFocused)
      return
    measureTop(this.container, scrollViewRef, (top) => {
      const y = Math.max(0, Math.min(top, scrollViewContentHeight - scrollViewHeight))
      scrollViewRef.scrollTo({ x: 0, y, animated: true })
    })
  }

  private onInputRef = (input: TextInput | null) => {
    this.input = input
    this.props.onTextInputRef?.(input)
  }

  private onContainerRef = (container: View | null) => {
    this.container = container
    this.props.onContainerRef?.(container)
  }

  private onRowPress = () => {
    if (this.props.editable) this.input?.focus()
  }

  private onFocus = () => {
    this.setState({ isFocused: true })
    this.props.onFocus?.()
  }

  // Browsers know no end of editing apart from the loss of focus.
  private onBlur = () => {
    this.setState({ isFocused: false })
    this.props.onEndEditing?.()
  }

  private get hasAndroidLook() {
    return deviceInfo.isAndroid && !this.props.alwaysUseIOSStyle
  }

  private get isInUse() {
    return this.state.isFocused || Boolean(this.props.value)
  }

  private get labelText() {
    const { mfKeyLabel, mfArgsLabel, mfKeyValue, value } = this.props
    return (
      translate(mfKeyLabel, mfArgsLabel) + translate(optionalSuffix(this.props, Boolean(mfKeyValue || value)))
    )
  }

  private renderLabel(text: string | undefined, textStyle: StyleProp<TextStyle>, place: ViewStyle) {
    const { onLabelPress } = this.props
    const label = <MFText preformatted={text} style={textStyle} />
    if (!onLabelPress) return <View style={place}>{label}</View>
    return (
      <Touchable
        hasText
        style={[place, styles.opener]}
        hitSlop={LABEL_HIT_SLOP}
        onPress={() => onLabelPress()}
      >
        {label}
        <Icon source={chevronDown} style={styles.opens} />
      </Touchable>
    )
  }

  private renderLeftLabel() {
    const { showPlaceholderAsLeftLabel, showLeftLabel, preformattedLeftLabel } = this.props
    if (this.hasAndroidLook) return null
    if (showPlaceholderAsLeftLabel) {
      const look = [formStyles.label, this.state.isFocused && styles.focusedLabel]
      return this.renderLabel(this.labelText, look, styles.leftLabel)
    }
    return showLeftLabel && this.isInUse
      ? this.renderLabel(preformattedLeftLabel, formStyles.value, styles.leftLabel)
      : null
  }

  private renderNumberInput(shared: MFTextInputProps) {
    const {
      value = '',
      maxLength,
      onChangeText,
      numberInputOptions: { withSections, decimal } = {},
    } = this.props
    return (
      <MFTextInput
        {...shared}
        defaultValue={undefined}
        inputMode={deviceInfo.isAndroid || decimal ? 'decimal' : 'numeric'}
        maxLength={maxLength}
        value={withSections ? groupTypedNumber(value, decimal) : value}
        onChangeText={(text) => onChangeText?.(withSections ? text.replaceAll(',', '') : text)}
      />
    )
  }

  private renderInput() {
    const { props, hasAndroidLook } = this
    const hidesPlaceholder =
      props.showPlaceholderAsLeftLabel ||
      (this.state.isFocused && (deviceInfo.isAndroid || props.hidePlaceholderWhenFocused))
    const shared = {
      testID: props.mfKeyLabel,
      'aria-label': this.labelText,
      placeholder: hidesPlaceholder ? undefined : this.labelText,
      placeholderTextColor: color.textMuted,
      defaultValue: props.defaultValue,
      readOnly: !props.editable,
      returnKeyType: props.returnKeyType,
      autoCapitalize: 'sentences',
      underlineColorAndroid: 'transparent',
      onSubmitEditing: props.onSubmitEditing,
      onFocus: this.onFocus,
      onBlur: this.onBlur,
      onTextInputRef: this.onInputRef,
      style: [
        formStyles.value,
        styles.input,
        formStyles.bareInput,
        hasAndroidLook && [formStyles.underline, styles.underlined],
        props.showPlaceholderAsLeftLabel && styles.rightAligned,
      ],
    } satisfies MFTextInputProps

    switch (props.textInputType) {
      case 'singleline':
        return <MFTextInput {...shared} maxLength={props.maxLength} onChangeText={props.onChangeText} />
      case 'price':
        return (
          <PriceTextInput
            {...shared}
            maxLength={props.maxLength}
            decimals={props.numberInputOptions?.decimal}
            onChangePrice={props.onChangePrice}
          />
        )
      case 'number':
        return this.renderNumberInput(shared)
      case 'multiline':
        return (
          <AutoGrowingTextInput
            {...shared}
            style={[formStyles.value, hasAndroidLook && styles.underlined]}
            containerStyle={styles.input}
            minHeight={props.minHeight ?? 0}
            maxLength={props.maxLength}
            showAndroidUnderline={hasAndroidLook}
            onChangeText={props.onChangeText}
          />
        )
    }
  }

  override render() {
    const { style, mfKeyUnit } = this.props
    // The input is the control; the row only widens the area in which a finger finds it.
    return (
      <Pressable
        ref={this.onContainerRef}
        accessible={false}
        tabIndex={-1}
        style={[this.hasAndroidLook ? androidSize() : styles.size, style, styles.row]}
        onPress={this.onRowPress}
      >
        {this.hasAndroidLook &&
          this.isInUse &&
          this.renderLabel(this.labelText, styles.floatingText, styles.floatingLabel)}
        {this.renderLeftLabel()}
        {this.renderInput()}
        {mfKeyUnit && <MFText mfKey={mfKeyUnit} style={[formStyles.value, styles.unit]} />}
        <ValidationMark {...this.props} />
      </Pressable>
    )
  }
}

const styles = StyleSheet.create({
  underlined: { paddingVertical: 10 },
  size: { paddingVertical: space.l },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingRight: space.l,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  opener: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  opens: { width: 10, height: 10 },
  leftLabel: { marginRight: 5 },
  focusedLabel: { color: color.text },
  floatingLabel: { position: 'absolute', left: 0, top: 5 },
  floatingText: { fontSize: FLOATING_FONT_SIZE, color: color.textMuted },
  input: { flex: 1 },
  rightAligned: { textAlign: 'right' },
  unit: { marginLeft: space.xs },
})
