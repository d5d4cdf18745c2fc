import { useContext, useEffect, useRef } from 'react'
import type { Text } from 'react-native'
import { focusHeading, nameWindow } from '../../../device/screen/heading'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { MFText, type MFTextProps } from '../../i18n/MFText'
import { type MessageRef, textOf, translate } from '../../i18n/translate'
import { ScreenActiveContext } from '../../navigation/screenProps'
import { readOut } from '../theme'

/** The one heading of a screen that says which it is. It names the window, and has the focus once it has slid in. */
export function ScreenHeading(text: MFTextProps) {
  const isActive = useContext(ScreenActiveContext)
  const heading = useRef<Text>(null)
  const name = textOf(text)
  const isNamed = name !== ''

  useEffect(() => {
    if (isActive && name) nameWindow(`${name} · ${translate('noun.tolvane')}`)
  }, [isActive, name])

  useEffect(() => {
    if (!isActive || !isNamed) return
    return runAfterInteractions(() => heading.current && focusHeading(heading.current)).cancel
  }, [isActive, isNamed])

  return <MFText {...text} ref={heading} role={isNamed ? 'heading' : undefined} />
}

/** For a screen that shows which it is by other means than a title. */
export const UnseenHeading = (message: MessageRef) => <ScreenHeading {...message} style={readOut} />
