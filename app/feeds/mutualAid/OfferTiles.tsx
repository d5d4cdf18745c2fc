import { StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import chat from '../../img/generated/help_with-chat.png'
import chatOff from '../../img/generated/help_with-chat-off.png'
import mail from '../../img/generated/help_with-mail.png'
import mailOff from '../../img/generated/help_with-mail-off.png'
import shopping from '../../img/generated/help_with-shopping.png'
import shoppingOff from '../../img/generated/help_with-shopping-off.png'
import supplies from '../../img/generated/help_with-supplies.png'
import suppliesOff from '../../img/generated/help_with-supplies-off.png'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, typography } from '../../ui/theme'
import type { HelpWith } from './serializeMutualAid'

export const HELP_ICONS = {
  shopping: { on: shopping, off: shoppingOff },
  mail: { on: mail, off: mailOff },
  chat: { on: chat, off: chatOff },
  supplies: { on: supplies, off: suppliesOff },
}

export const HELP_ROWS = [
  ['shopping', 'mail'],
  ['chat', 'supplies'],
] as const

/** The options alone, in words that can still be read at a third of their size. */
export const OfferTiles = ({ helpWith }: { helpWith: HelpWith }) =>
  HELP_ROWS.map((options) => (
    <View key={options[0]} style={styles.row}>
      {options.map((option) => {
        const isOn = helpWith[option]
        return (
          <View key={option} style={[styles.tile, isOn ? styles.on : styles.off]}>
            <Icon source={HELP_ICONS[option][isOn ? 'on' : 'off']} size={64} />
            <MFText
              mfKey={`page.mutual_aids.help_with.option.${option}`}
              allowFontScaling={false}
              style={[styles.option, isOn ? styles.optionOn : styles.muted]}
            />
          </View>
        )
      })}
    </View>
  ))

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.s },
  tile: {
    width: 160,
    height: 160,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    borderWidth: 3,
    borderRadius: 2 * radius.card,
    borderColor: color.hairline,
    backgroundColor: color.surface,
  },
  option: { ...typography.display, lineHeight: 30, textAlign: 'center' },
  on: { borderColor: color.brand },
  off: { backgroundColor: color.ground },
  optionOn: { fontWeight: 'bold', color: color.heading },
  muted: { color: color.textMuted },
})
