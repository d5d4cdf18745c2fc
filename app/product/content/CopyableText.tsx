import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { copyText } from '../../../device/outside/clipboard'
import { deviceInfo } from '../../../device/phone/platform'
import { MFText, type MFTextProps } from '../../i18n/MFText'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { store } from '../../store/currentStore'
import { Touchable } from '../../ui/Touchable'

interface Props extends Omit<MFTextProps, 'onPress'> {
  containerStyle?: StyleProp<ViewStyle>
  /** Stands before the text. */
  icon?: ReactNode
  /** What draws the text. */
  as?: typeof MFText
  /** Makes it a button. */
  onPress?(): void
}

function copy(text: string) {
  const items = [{ mfKey: 'verb.copy', callback: () => copyText(text) }] as const
  if (deviceInfo.isIOS) store.dispatch(actionSheetAction.show({ items }))
  else void copyText(text)
}

/** A long press copies a ready text. The app's own wording is not worth copying. */
export function CopyableText({ containerStyle, icon, as: Words = MFText, onPress, ...text }: Props) {
  const { preformatted } = text
  return (
    <Touchable
      hasText
      role={onPress ? 'button' : 'none'}
      tabIndex={onPress ? 0 : -1}
      feedback={onPress ? 'fade' : 'none'}
      style={[!onPress && styles.plain, containerStyle]}
      onPress={onPress && (() => onPress())}
      onLongPress={preformatted ? () => copy(preformatted) : undefined}
    >
      {icon}
      <Words {...text} />
    </Touchable>
  )
}

const styles = StyleSheet.create({ plain: { cursor: 'auto' } })
