import {
  ActivityIndicator,
  type ImageSourcePropType,
  type ImageStyle,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { MFText } from '../../i18n/MFText'
import { type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import { Icon } from '../pictures/Icon'
import { Touchable } from '../Touchable'
import { color, radius, shadow } from '../theme'
import { Glow } from './Glow'

type Side = 'left' | 'right'

export interface PrimaryButtonProps {
  mfKey?: MessageKey
  mfArgs?: MessageArgs
  mfSubtitleKey?: MessageKey
  mfSubtitleArgs?: MessageArgs
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
  maxFontSizeMultiplier?: number
  subtitleTextStyle?: StyleProp<TextStyle>
  onPress?: () => void
  disabled?: boolean
  /** Keeps a disabled button touchable, to explain why it is disabled. */
  onDisabledPress?: () => void
  disabledColor?: string
  buttonColorOverride?: string
  isLoading?: boolean
  loadingColor?: string
  noGlow?: boolean
  useNativeDriver?: boolean
  /** An icon that leaves the title centred. It needs `iconPosition`, `iconWidth` and `iconPadding`. */
  iconSource?: ImageSourcePropType
  iconStyle?: StyleProp<ImageStyle>
  iconPosition?: Side
  iconWidth?: number
  iconPadding?: number
  /** An icon that is centred together with the title. */
  inlineIconSource?: ImageSourcePropType
  inlineIconStyle?: StyleProp<ImageStyle>
  inlineIconPosition?: Side
  onLayout?: (event: LayoutChangeEvent) => void
}

const ICON_GAP = 6

/** The side icon, or opposite it a spacer that keeps the title centred, if there is room and no other icon. */
function renderSide(side: Side, props: PrimaryButtonProps) {
  const { iconSource, iconStyle, iconPosition, iconWidth, iconPadding, inlineIconSource } = props
  if (!iconSource || !iconPosition || iconWidth === undefined || iconPadding === undefined) return null
  const width = iconWidth + iconPadding
  if (side !== iconPosition)
    return inlineIconSource ? null : <View style={[styles.spacer, { width, minWidth: iconPadding }]} />
  return (
    <View style={[styles[side], { width }]}>
      <Icon source={iconSource} style={iconStyle} />
    </View>
  )
}

function renderInlineIcon(
  side: Side,
  { inlineIconSource, inlineIconStyle, inlineIconPosition }: PrimaryButtonProps,
) {
  return inlineIconSource && side === inlineIconPosition ? (
    <Icon source={inlineIconSource} style={inlineIconStyle} />
  ) : null
}

/** The call to action in the brand's red. */
export function PrimaryButton(props: PrimaryButtonProps) {
  const { mfKey, mfArgs, mfSubtitleKey, disabled, onDisabledPress, isLoading, noGlow = true } = props
  const backgroundColor = (disabled && props.disabledColor) || props.buttonColorOverride
  const style = StyleSheet.flatten([styles.button, props.style, !!backgroundColor && { backgroundColor }])

  // While loading, the hidden content keeps the button's size and the button keeps its name.
  return (
    <Touchable
      hasText
      testID={mfKey}
      style={style}
      aria-busy={isLoading}
      disabled={isLoading || (disabled && !onDisabledPress)}
      onPress={() => (disabled ? onDisabledPress : props.onPress)?.()}
      onLayout={props.onLayout}
    >
      <View style={[styles.content, isLoading && styles.hidden]}>
        {renderSide('left', props)}
        {renderInlineIcon('left', props)}
        <View style={styles.texts}>
          <MFText
            mfKey={mfKey}
            mfArgs={mfArgs}
            maxFontSizeMultiplier={props.maxFontSizeMultiplier}
            style={[styles.title, props.textStyle]}
          />
          {mfSubtitleKey && (
            <MFText
              mfKey={mfSubtitleKey}
              mfArgs={props.mfSubtitleArgs}
              style={[styles.subtitle, props.subtitleTextStyle]}
            />
          )}
        </View>
        {renderInlineIcon('right', props)}
        {renderSide('right', props)}
      </View>
      {isLoading && (
        <ActivityIndicator
          aria-label={translate('interface.loading')}
          color={props.loadingColor ?? color.onBrand}
          style={StyleSheet.absoluteFill}
        />
      )}
      {!noGlow && !isLoading && (
        <Glow
          borderRadius={typeof style.borderRadius === 'number' ? style.borderRadius : radius.control}
          useNativeDriver={props.useNativeDriver}
        />
      )}
    </Touchable>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: color.brand,
    borderRadius: radius.control,
    outlineOffset: 2,
    ...shadow,
  },
  content: { flexDirection: 'row', alignItems: 'center', flexShrink: 1 },
  hidden: { opacity: 0 },
  texts: { flexShrink: 1 },
  title: { color: color.onBrand, fontSize: 26, fontWeight: 'bold', textAlign: 'center' },
  subtitle: { color: color.onBrand, fontSize: 20, textAlign: 'center' },
  left: { alignItems: 'flex-end', paddingRight: ICON_GAP },
  right: { alignItems: 'flex-start', paddingLeft: ICON_GAP },
  // Gives way long before the title does.
  spacer: { flexShrink: 1e6 },
})
