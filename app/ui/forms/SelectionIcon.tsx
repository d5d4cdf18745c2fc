import type { ImageStyle, StyleProp } from 'react-native'
import offIcon from '../../img/generated/icon_contact_seletion.png'
import onIcon from '../../img/generated/icon_contact_seletion_selected.png'
import { Icon } from '../pictures/Icon'

/** The mark of a row that can be chosen; the row's touchable tells the state with `aria-checked`. */
export function SelectionIcon({ selected, style }: { selected?: boolean; style?: StyleProp<ImageStyle> }) {
  return <Icon source={selected ? onIcon : offIcon} style={style} />
}
