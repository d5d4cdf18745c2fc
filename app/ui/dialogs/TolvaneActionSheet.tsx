import { useRef } from 'react'
import {
  type ImageSourcePropType,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type View,
  type ViewStyle,
} from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageArgs, MessageKey } from '../../i18n/translate'
import iconMore from '../../img/generated/profile-tools.png'
import { IconButton } from '../buttons/IconButton'
import { Touchable } from '../Touchable'
import { color, radius, shadow, space, typography } from '../theme'
import { TolvaneDialog } from './TolvaneDialog'

export interface MenuAction {
  mfKey?: MessageKey
  mfArgs?: MessageArgs
  /** Used only without a key. */
  text?: string
  /** Runs when the menu has left, so it may show a dialog of its own. */
  callback?(): unknown
}

interface Props {
  actions?: readonly MenuAction[]
  source?: ImageSourcePropType
  tintColor?: string
  style?: StyleProp<ViewStyle>
}

async function choose({ callback }: MenuAction) {
  await TolvaneDialog.dismiss()
  await callback?.()
}

function showMenu(actions: readonly MenuAction[], top: number) {
  TolvaneDialog.show({
    mfKeyLabel: 'adjective.more',
    containerStyle: [styles.place, { paddingTop: Math.max(top, space.s) }],
    renderDialog: () => (
      <ScrollView
        role="menu"
        keyboardShouldPersistTaps="handled"
        style={styles.menu}
        contentContainerStyle={styles.entries}
      >
        {actions.map((entry) => (
          <Touchable
            key={entry.mfKey ?? entry.text}
            hasText
            role="menuitem"
            feedback="highlight"
            style={styles.entry}
            onPress={() => choose(entry)}
          >
            <MFText
              mfKey={entry.mfKey}
              mfArgs={entry.mfArgs}
              preformatted={entry.mfKey ? undefined : entry.text}
              style={typography.body}
            />
          </Touchable>
        ))}
      </ScrollView>
    ),
  })
}

/** The three dots at the right of a navigation bar, which hold a screen's secondary actions. */
export function TolvaneActionSheet({ actions = [], source = iconMore, tintColor, style }: Props) {
  const button = useRef<View>(null)
  if (actions.length === 0) return null
  return (
    <IconButton
      ref={button}
      source={source}
      mfKeyLabel="adjective.more"
      aria-haspopup="menu"
      tintColor={tintColor}
      style={style}
      onPress={() => button.current?.measureInWindow((_x, y) => showMenu(actions, y))}
    />
  )
}

const styles = StyleSheet.create({
  place: { alignItems: 'flex-end', padding: space.s },
  menu: {
    flexGrow: 0,
    minWidth: 196,
    maxWidth: '80%',
    borderRadius: radius.card,
    backgroundColor: color.surface,
    ...shadow,
  },
  entries: { paddingVertical: space.s },
  entry: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    outlineOffset: -2,
  },
})
