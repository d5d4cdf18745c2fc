import { StyleSheet, View } from 'react-native'
import { MFText } from '../i18n/MFText'
import browse from '../img/generated/ic_group_browse.png'
import chat from '../img/generated/ic_group_chat.png'
import info from '../img/generated/ic_group_info.png'
import invite from '../img/generated/ic_group_invite.png'
import sell from '../img/generated/ic_group_sell.png'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, space, typography } from '../ui/theme'

const BUTTONS = {
  sell_in_group: { icon: sell, handler: 'onPressSellInGroup' },
  browse: { icon: browse, handler: 'onPressBrowse' },
  chat: { icon: chat, handler: 'onPressChat' },
  info: { icon: info, handler: 'onPressInfo' },
  add_people: { icon: invite, handler: 'onPressInvite' },
} as const

const BARS = {
  chat: ['sell_in_group', 'browse', 'info', 'add_people'],
  detail: ['chat', 'info', 'add_people'],
} as const

type Props = { type: keyof typeof BARS } & Partial<
  Record<(typeof BUTTONS)[keyof typeof BUTTONS]['handler'], () => void>
>

/** The ways from a group's chat, or from its listings, to the rest of the group. */
export function GroupToolbar({ type, ...handlers }: Props) {
  return (
    <View role="toolbar" style={styles.bar}>
      {BARS[type].map((name) => (
        <Touchable
          key={name}
          hasText
          feedback="highlight"
          style={styles.button}
          onPress={() => handlers[BUTTONS[name].handler]?.()}
        >
          <Icon source={BUTTONS[name].icon} />
          <MFText
            mfKey={`page.group_detail.toolbar.${name}`}
            maxFontSizeMultiplier={1.5}
            style={styles.label}
          />
        </Touchable>
      ))}
    </View>
  )
}

GroupToolbar.TYPE_CHAT = 'chat' as const
GroupToolbar.TYPE_DETAIL = 'detail' as const

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', borderBottomWidth: 1, borderBottomColor: color.hairline },
  // The icons stay in line where an enlarged text takes a second one.
  button: { flex: 1, alignItems: 'center', gap: 2, paddingVertical: space.s, outlineOffset: -2 },
  label: { ...typography.caption, color: color.brandText, textAlign: 'center' },
})
