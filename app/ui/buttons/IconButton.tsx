import { type ImageSourcePropType, StyleSheet } from 'react-native'
import { Icon } from '../pictures/Icon'
import { type Labelled, Touchable, type TouchableBaseProps } from '../Touchable'
import { TOUCH_TARGET } from '../theme'

type Props = Omit<TouchableBaseProps, 'children'> &
  Labelled & { source: ImageSourcePropType; iconSize?: number; tintColor?: string }

/** An icon in a round touch area of full size. */
export function IconButton({ source, iconSize, tintColor, style, ...touchableProps }: Props) {
  return (
    <Touchable
      feedback="highlight"
      {...touchableProps}
      style={[styles.button, touchableProps.disabled && styles.disabled, style]}
    >
      <Icon source={source} size={iconSize} tintColor={tintColor} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    borderRadius: TOUCH_TARGET / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disabled: { opacity: 0.4 },
})
